#pragma once

#include "app/core/shared_run.h"
#include "app/server/api_client.h"
#include "app/server/auth_state.h"

namespace zeq {

/// Keeps the tokens of the session in the state fresh, and ends it when the server refuses new ones.
class SessionRefresh {
  public:
    SessionRefresh(Observable<AuthState>& state, ApiClient& api);

    /// Follows the session that the state holds now.
    void schedule();
    /// The new access token, or an empty text. Whoever asks meanwhile gets the same answer.
    Task<QString> refreshStaffSessionOnce();

  private:
    Task<QString> refreshStaffSession();
    Task<AuthSession> freshTokens(AuthSession session);
    void refreshAfter(milliseconds delay);
    void keep(AuthSession session);

    Observable<AuthState>& state_;
    ApiClient& api_;
    Alarm alarm_;
    SharedRun<QString> run_;
    Flows flows_;
};

}  // namespace zeq

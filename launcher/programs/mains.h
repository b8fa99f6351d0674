#pragma once

/// The launcher, the installer and the uninstaller are one program: its name says which of them it is.
namespace zeq {

/// The desktop's shortcut starts it: it brings the till up to date, starts it and goes.
int launcherMain(int& argc, char** argv);
/// Sets a PC up. Opened by a double-click it shows a card, else it tells its steps in the console.
int setupMain(int& argc, char** argv);
/// Windows' list of programs starts it to take ZEQ off a PC.
int uninstallMain(int& argc, char** argv);

}  // namespace zeq

#pragma once
// How this run is played. The login scene sets it; the scene manager, the settings and the player's state
// read it here. Stored under "LoginMode" by number.

enum class LoginMode { Facebook = 0, Device = 1, None = 2 };

LoginMode& currentLoginMode();

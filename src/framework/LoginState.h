// Where a login stands: of the backend's account, of Facebook's and of Apple's.
#pragma once

enum class LoginState { None, LoggedIn, LoggingIn, LoggedOut, Offline };

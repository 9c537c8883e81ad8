#include "shell/Loader.h"

static const Register<Loader> type;

#include "map/MapUIDependency.h"

static const Register<MapUIDependency> type;

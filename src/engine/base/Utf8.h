// Between UTF-8 and code points: see Text.h.
#pragma once
#include "engine/base/Text.h"

#include "text/ActiveChars.h"

ActiveChar activeChars[CharCode::Count];

#pragma once

// What the program asks of the process and the machine it runs on.
#include "core/application_hook.h"
#include "core/critical_section.h"
#include "core/small_object_pool.h"
#include "core/system_version.h"
#include "core/user_locale.h"

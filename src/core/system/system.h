#pragma once

// What the program asks of the process and the machine it runs on.
#include "core/application_hook.h"
#include "core/containers/small_object_pool.h"
#include "core/system/critical_section.h"
#include "core/system/system_version.h"
#include "core/system/user_locale.h"

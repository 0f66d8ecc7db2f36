#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/base/async.h"
#include "engine/base/log.h"
#include "host/hosting/service_collection.h"
#include "host/hosting/service_provider.h"
#include "support/log_recorder.h"

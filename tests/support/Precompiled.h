// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/Framework.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

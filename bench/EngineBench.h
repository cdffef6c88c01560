// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <vector>

/** The settings that cost an engine most. */
struct CostlySettings
{
    struct Setting
    {
        const char* parameter;
        float value;
    };

    const char* engineId;
    std::vector<Setting> settings;
    const char* moving = nullptr; // a parameter that changes with every block
};

/** Each family of engines has one of these, static, in a file of its own. */
struct RegisteredCostlySettings
{
    RegisteredCostlySettings (std::initializer_list<CostlySettings>);
};

/** One benchmark for every engine as it starts, and one for each of the settings that cost it most. */
void registerEngineBenchmarks();

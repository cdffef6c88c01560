# SPDX-License-Identifier: AGPL-3.0-or-later
# The two header libraries of the neural models. Both are slow to compile, so each is
# known to one source file only.

find_path(HALCYNE_EIGEN Eigen/Core PATH_SUFFIXES eigen3 REQUIRED DOC "The headers of Eigen 3.4")
find_path(HALCYNE_JSON nlohmann/json.hpp REQUIRED DOC "The headers of nlohmann_json")

set_source_files_properties(dsp/neural/Layers.cpp PROPERTIES
    COMPILE_OPTIONS "$<IF:$<BOOL:${MSVC}>,/external:I,-isystem>${HALCYNE_EIGEN}")
set_source_files_properties(dsp/neural/NeuralModel.cpp PROPERTIES INCLUDE_DIRECTORIES "${HALCYNE_JSON}")

#pragma once
// Game code speaks the engine's words without a prefix.
namespace engine {}
using namespace engine;  // NOLINT

#pragma once

namespace game {

// How often something begins anew. Configs and saves hold the numbers.
enum class PeriodType { Daily = 0, Weekly = 1, Lifetime = 2 };

}  // namespace game

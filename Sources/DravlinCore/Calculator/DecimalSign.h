#pragma once

// What stands between the whole part of a number and the rest: 1.5 or 1,5.
enum class DecimalSign { point, comma };

#pragma once

// One visitor of a variant, made of a function for each of its kinds.
template <typename... Functions>
struct Overloaded : Functions... {
    using Functions::operator()...;
};

#pragma once
// Private to the engine: keeps the sum of everything that sounds below full scale. It sees a peak five
// milliseconds before it is heard and has turned down by then, so nothing is cut off.
#include <vector>

namespace engine {

class Limiter {
public:
    static constexpr float ceiling = .89f;  // -1 dB
    Limiter();
    void process(float* samples,
                 int frames);  // left and right by turns; they come out five milliseconds later

private:
    void follow(float peak);

    std::vector<float> coming_;
    std::size_t place_ = 0;
    float gain_ = 1, lowest_ = 1, fall_ = 0;
    int hold_ = 0;  // frames until the last peak is through
};

}  // namespace engine

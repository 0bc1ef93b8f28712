#pragma once
// Shows pictures one after the other, over and over, for as long as their image is seen. Hidden it rests, and
// goes on from the picture it had. None, or only one: nothing turns.
#include <vector>

#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/routine.h"

class FrameCycle : public Component {
public:
    // Lives on the image's node; shows the first one at once.
    static FrameCycle& on(Image& image, std::vector<Sprite> frames, double secondsEach);

    int currentFrame() const { return static_cast<int>(current_); }
    void showFrame(int index);  // one that isn't there changes nothing

protected:
    void enabled() override;

private:
    Routine turn();
    Weak<Image> image_;
    std::vector<Sprite> frames_;
    double secondsEach_ = 0;
    std::size_t current_ = 0;
    RoutineHandle turning_;
};

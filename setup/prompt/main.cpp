#include "setup/prompt/rating_prompt_app.h"

int main(int count, char** arguments) {
    using namespace tovan::tennow;
    const std::vector<std::string> given(arguments + (count > 0), arguments + count);
    return RatingPromptApp(readSwitches(given)).InitInstance();
}

#include <gmock/gmock.h>

#include "platform/testing/temporary_home.h"

int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    const tovan::TemporaryHome home;
    return RUN_ALL_TESTS();
}

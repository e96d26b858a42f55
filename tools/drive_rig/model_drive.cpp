/*
 * Carries a test's wishes out of its own rights: an order goes to the model as one line over a TCP
 * connection of its own and comes back as a number, while a wish for root goes through two files
 * under /run.
 */
#include "tools/drive_rig/model_drive.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <linux/cdrom.h>
#include <sys/ioctl.h>
#include <sys/socket.h>

#include <chrono>
#include <cstdlib>
#include <fstream>
#include <stdexcept>
#include <thread>

#include "platform/system/descriptor.h"

namespace tovan {

int ModelDrive::order(const std::string& words) const {
    const char* const port = std::getenv("MODEL_PORT");
    if (!port) throw std::runtime_error("These tests run in a guest: ./test drives");
    // To the guest, QEMU shows the host's loopback address as this.
    const sockaddr_in host{.sin_family = AF_INET,
                           .sin_port = htons(static_cast<std::uint16_t>(std::stoi(port))),
                           .sin_addr = {inet_addr("10.0.2.2")}};
    const Descriptor line(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0));
    const std::string request = std::to_string(number_) + " " + words + "\n";
    char answer[32] = "";
    // MSG_WAITALL reads on until the other side closes the connection or 31 bytes are in; the
    // zeroed last byte ends the string for stoi. An empty answer counts as none.
    if (connect(line.get(), reinterpret_cast<const sockaddr*>(&host), sizeof host) != 0 ||
        send(line.get(), request.data(), request.size(), MSG_NOSIGNAL) < 0 ||
        recv(line.get(), answer, sizeof answer - 1, MSG_WAITALL) <= 0)
        throw std::runtime_error("The model has no answer to: " + words);
    return std::stoi(answer);
}

void ModelDrive::awaitDisc() const {
    const std::string path = "/dev/sr" + std::to_string(number_);
    const Descriptor device(open(path.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC));
    // No disc, an open tray or a failed ioctl ends the wait too, as each gives another value.
    while (ioctl(device.get(), CDROM_DRIVE_STATUS, CDSL_CURRENT) == CDS_DRIVE_NOT_READY)
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
}

bool asRoot(const std::string& wish) {
    // The stream is a temporary, so the wish is written out and its file closed before the answer
    // is opened.
    std::ofstream("/run/ask-root") << wish << '\n';
    // Stays -1, and so gives false, if the answer cannot be opened or is empty.
    int status = -1;
    std::ifstream("/run/root-answers") >> status;
    return status == 0;
}

}  // namespace tovan

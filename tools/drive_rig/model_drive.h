#pragma once

#include <string>

/// What a test in the guest can do beyond the rights of its user.
namespace tovan {

/// One of the two drives of the model. model/drive.py lists the faults, and what can be asked for.
class ModelDrive {
  public:
    /// Discs take a while to start. Who inserts one waits for that, unless the test shows who else
    /// does.
    enum class Discs { started, starting };

    /// 0 is /dev/sr0.
    explicit ModelDrive(int number, Discs discs = Discs::started)
        : number_(number), discs_(discs) {}

    /// A blank disc, such as "DVD+RW". Faults end, and counting begins anew.
    void insert(const std::string& kind) const { insertAs("insert " + kind); }
    void insert(const std::string& kind, int blocks) const {
        insert(kind + " " + std::to_string(blocks));
    }
    void insertPressedDvd(int blocks) const {
        insert("DVD+R", blocks);
        insertAs("press");
    }
    /// The drive tells that it is one.
    void insertProtectedFilm(int blocks) const {
        insert("DVD+R", blocks);
        insertAs("press protected");
    }
    /// Remembers the disc that is in, for the next two.
    void keep() const { order("keep"); }
    void insertKept() const { insertAs("insert-kept"); }
    /// As if another program had recorded that: the drive tells of no change.
    void becomeKept() const { order("become-kept"); }
    /// Whether the tray is open afterwards.
    bool pressButton() const { return order("button"); }
    /// With a needle, which no lock stops.
    void forceOut() const { order("force-out"); }
    /// The same, and the kept disc comes in at once. The drive goes on with its faults.
    void changeByForce() const { order("change-by-force"); }

    void set(const std::string& fault, int value = 1) const {
        order("set " + fault + " " + std::to_string(value));
    }
    void clearFaults() const { order("clear"); }
    int get(const std::string& name) const { return order("get " + name); }
    /// Returns once the disc has started.
    void awaitDisc() const;

  private:
    int order(const std::string& words) const;
    void insertAs(const std::string& words) const {
        order(words);
        if (discs_ == Discs::started) awaitDisc();
    }

    const int number_;
    const Discs discs_;
};

/// "mount", "unmount", "write-protect", "unplug" or "plug" for /dev/sr0; whether it worked.
[[nodiscard]] bool asRoot(const std::string& wish);
inline constexpr char kMountPoint[] = "/media/disc/";

}  // namespace tovan

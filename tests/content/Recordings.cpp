#include <cstdlib>
#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "tests/Fixtures.h"
#include "tests/Root.h"

namespace tovrik {
namespace {

class Recordings : public CleanProcess {};

// Of two packages that apt has in no list, the second holds more than the disk takes at first.
TEST_F(Recordings, AreFetchedWithoutListsAndAgainWhenTheDiskWasFull) {
    Files::Replace(folder / "run.sh", R"(set -e
cd "$1"
for name in small large; do
    mkdir -p $name/DEBIAN $name/usr
    printf 'Package: %s\nVersion: 1\nArchitecture: all\nMaintainer: nobody\nDescription: sounds\n' $name > $name/DEBIAN/control
    head -c $([ $name = small ] && echo 1000 || echo 1000000) /dev/zero > $name/usr/sound
    dpkg-deb --build $name $name.deb
done
mkdir bin
printf '#!/bin/sh\nfor package; do :; done\ncp "%s/$package.deb" .\n' "$1" > bin/apt-get
chmod +x bin/apt-get
PATH=$1/bin:$PATH
list() { printf 'small usr/sound\nlarge usr/sound\n'; }
list | (ulimit -f 100; "$2" "$1/cache")
[ -e cache/small/usr/sound ]
list | "$2" "$1/cache"
cmp large/usr/sound cache/large/usr/sound
)");
    const std::string script = (RepositoryRoot() / "content/recordings/fetch.sh").string();
    const std::string command = Format("bash {0}/run.sh {0} {1} >{0}/said 2>&1", folder.string(), script);
    EXPECT_EQ(std::system(command.c_str()), 0) << Files::ReadText(folder / "said").value_or("");
}

}  // namespace
}  // namespace tovrik

// What ./play does around the game.
#include <cstdlib>
#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "tests/Fixtures.h"
#include "tests/Root.h"

namespace tovrik {
namespace {

class Play : public CleanProcess {};

TEST_F(Play, HearsWhereTheRelayIsNowAndNotWhereItWas) {
    Files::Replace(folder / "run.sh", R"script(set -e
cd "$1"
eval "$(sed -n '/^start() {/,/^said_by/p' "$2")"
echo "Relay at port 1" >relay.log
printf '#!/bin/sh\necho Relay at port 2\nexec sleep 5\n' >relay
chmod +x relay
# On a busy machine, what runs in the background opens its files late.
folders=("$1")
declare -n data='folders[$([ $BASH_SUBSHELL = 1 ] || sleep 0.3; echo 0)]'
start relay ./relay
kill $!
[ "$(said_by relay)" = 2 ]
)script");
    const std::string play = (RepositoryRoot() / "play").string();
    EXPECT_EQ(std::system(Format("bash {0}/run.sh {0} {1}", folder.string(), play).c_str()), 0);
}

}  // namespace
}  // namespace tovrik

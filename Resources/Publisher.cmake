# Who publishes this build of Dravlin. Another publisher changes these lines, or passes -D to cmake. The program reads
# them from Base/Publisher.h.
set(DRAVLIN_VERSION "0.9.0" CACHE STRING "The version that people read")
set(DRAVLIN_BUILD_NUMBER "35" CACHE STRING "Counts up with each published build; updates are compared by it")
set(DRAVLIN_COMPANY "Quenzel" CACHE STRING "The publisher's company name")
set(DRAVLIN_TRADE_NAME "Quenzel" CACHE STRING "Stands behind the product's name in the launcher's footer")
set(DRAVLIN_CREDIT "The Dravlin contributors" CACHE STRING "Who made Dravlin")
set(DRAVLIN_ARABIC_CREDIT "مساهمو Dravlin" CACHE STRING "The same in Arabic script")
set(DRAVLIN_COPYRIGHT "© 2026 The Dravlin contributors" CACHE STRING "The copyright line")
set(DRAVLIN_PRODUCT_HOST "dravlin.example" CACHE STRING "Dravlin's web site")
set(DRAVLIN_COMPANY_HOST "quenzel.example" CACHE STRING "The publisher's web site")
set(DRAVLIN_DISTRIBUTION_HOST "updates.dravlin.example" CACHE STRING "Serves updates and the extension gallery")
set(DRAVLIN_TEAM_IDENTIFIER "DRAVLIN001" CACHE STRING "Ten characters that every update must name")
set(DRAVLIN_CONTACT "packages@dravlin.example" CACHE STRING "Where people write about the Debian package")

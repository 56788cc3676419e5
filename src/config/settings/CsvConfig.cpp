/*
 * Registers CsvConfig; the class adds no behaviour of its own to ACsvConfig.
 */
#include "config/settings/CsvConfig.h"

namespace morvane {

REGISTER(CsvConfig)

}

#pragma once

namespace morvane::AIUtil {

// How many integers the record of an event, query or command has; with `bMustReq`, how many of them a query must
// supply. 0 for an unknown id.
int GetTypeArgvCount(int type, bool bMustReq);

}

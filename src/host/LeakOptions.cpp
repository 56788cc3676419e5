// Read by the leak sanitizer, in builds that have it. Memory owned by a pool's idle records is not a leak, although the
// address sanitizer has poisoned those records.
extern "C" const char* __lsan_default_options() { return "use_poisoned=1"; }

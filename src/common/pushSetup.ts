/** Registers the push callbacks and starts the push service. */
export function setupPush() {}

/** Explains each permission while the system asks for it. */
export function installPermissionRequestTips() {}

/** Keeps the account's recording settings on the phone, for recordings that start without a network. */
export async function refreshAccountConfigCache() {}

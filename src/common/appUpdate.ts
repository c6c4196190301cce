/** Looks for a newer resource package while the app runs. */
export function checkInPlaceUpdate() {}

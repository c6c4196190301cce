/** Ends the waiting state of a login that another app took over. */
export function hideLoginBusy() {}

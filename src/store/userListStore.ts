/** The records that signed-out users see. */
export function loadExampleRecords() {}

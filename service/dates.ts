/** A time as the API writes it: "2026-02-03 04:05:06", in the time zone of this machine. */
export function dateText(time: number) {
  // The Swedish form is the one that the API uses.
  return new Date(time).toLocaleString('sv-SE')
}

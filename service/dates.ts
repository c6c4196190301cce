/** A time as the API writes it: "2026-02-03 04:05:06", in the time zone of this machine. */
export function dateText(time: number) {
  // The Swedish form is the one that the API uses.
  return new Date(time).toLocaleString('sv-SE')
}

/** On a laptop that travels, Node would keep the time zone that it started in. */
export function followTimeZone() {
  if (!process.env.TZ) delete process.env.TZ
}

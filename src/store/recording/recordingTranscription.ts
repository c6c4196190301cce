/** Nothing of the next transcript is written yet. */
export function resetTranscriptFileState() {}

/** Writes what is still missing, uploads the transcript and tells the record. */
export async function finishTranscript() {}

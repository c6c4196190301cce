/** By speaker number. */
export const speakerColors = [
  '#1062ED',
  '#1AC461',
  '#FFAB00',
  '#02C7FC',
  '#982ABC',
  '#9BA50D',
  '#E63B7A',
  '#A96800',
  '#FF9500',
  '#FF4D4F',
  '#8896AA',
  '#898F9A',
  '#22282F',
  '#34C4AE',
] as const

/** A number without a colour of its own, -1 among them, has that of the first speaker. */
export function speakerColor(speakerId: number): string {
  return speakerColors[speakerId] ?? speakerColors[0]
}

/** What glides for others stands there at once. */
export const wantsLessMotion = () => matchMedia('(prefers-reduced-motion: reduce)').matches

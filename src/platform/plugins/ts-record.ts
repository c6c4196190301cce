export const RecordManager = {
  /** The browser itself tells a recorder whether its page is in front. */
  markAppForegroundState(_inFront: boolean) {},
}

/** Runs once before the tests of this folder: all of them open the built app. */
export { buildWhenChanged as setup } from '../scripts/build.mjs'

/**
 * The types of the test runner refer to Node's. This empty stand-in keeps them away from the app,
 * where `setTimeout` is the browser's and there is no `process` or `Buffer`.
 */
export {}

/** Starts the local service for the browser tests. */
export default function startTestService() {}

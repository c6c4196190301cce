/** Makes the next login ask for the account again, which it does here anyway. */
export function logout(callback: () => void = () => {}) {
  callback()
}

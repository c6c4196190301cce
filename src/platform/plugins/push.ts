import { asFailure, type Failure } from '../failure'

/** The number on the app's icon; 0 takes it away. Only browsers that install web apps have one. */
export function setBadgeNum(
  count: number,
  success: () => void = () => {},
  fail: (failure: Failure) => void = () => {},
) {
  if (!navigator.setAppBadge) {
    fail({ errCode: -1, errMsg: 'setBadgeNum:fail not available in this browser' })
    return
  }
  navigator.setAppBadge(count).then(success, (reason: unknown) => fail(asFailure(reason)))
}

import type { ApiResponse } from '@/common/request'

/** What the stores of a record's page make of the service's answers. */

export const success: ApiResponse = { code: 200, message: '', data: null }

/** A refusal with nothing but words for the user; "" for the usual ones. */
export const failure = (message = ''): ApiResponse => ({ code: 400, message, data: null })

/** An answer that can't be read. */
export const unusable: ApiResponse = { code: -1, message: '', data: null }

export const isAccepted = ({ code }: Pick<ApiResponse, 'code'>) => code === 200 || code === 0

export type FailureKind = 'offline' | 'unauthorized' | 'forbidden' | 'error'

export function failureKind(code: number, isOnline: boolean): FailureKind {
  if (!isOnline) return 'offline'
  if (code === 401) return 'unauthorized'
  return code === 403 || code === 404 ? 'forbidden' : 'error'
}

/** Loading again may help when the network is back. */
export const isMissing = (status: string) => status === 'offline' || status === 'error'

import { errorMessage } from '../../../../ui/shell/error-message'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import type { Refusal } from '../../../../ui/shell/kit/record/record'

/** Why a form is not saved: told in passing, and kept where one puts it right. */
export function refuse(message: string, field?: string): Refusal {
  notify(message, 'error')
  return { message, field }
}

/** Which field a refusal speaks of, by its words. */
export type Faults = readonly (readonly [words: RegExp, field: string])[]

/** A failed save, led to the field that is to blame. */
export const refuseBy =
  (faults: Faults = []) =>
  (failure: unknown): Refusal => {
    const message = errorMessage(failure)
    return refuse(message, faults.find(([words]) => words.test(message))?.[1])
  }

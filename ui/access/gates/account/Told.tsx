import type { AccountStatus } from '../../../../main/login/account/record'
import { Notice } from '../../../shell/kit/notices/Notice'

/** What each form of the account is given by the screen around it. */
export type AccountForm = {
  busy: boolean
  error: string
  notice: string
  attempt(fallback: string, run: () => Promise<void>): Promise<void>
  /** Nothing was sent: why. */
  refuse(error: string): void
  onSignedIn(account: AccountStatus): void
}

/** What the form has to say, at the foot of its column. */
export function Told({ error, notice }: Pick<AccountForm, 'error' | 'notice'>) {
  if (error) return <Notice type="error">{error}</Notice>
  return <Notice type="success">{notice}</Notice>
}

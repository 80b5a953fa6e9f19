import { LogOut } from 'lucide-react'
import type { FormEvent, ReactNode } from 'react'
import type { OperatorView } from '../../../../common/people/operator'
import { BrandLogo } from '../../../shell/appearance/BrandLogo'
import { IconButton } from '../../../shell/kit/buttons/IconButton'
import { NextStep } from '../../../shell/kit/buttons/NextStep'
import { Head } from '../../../shell/kit/figures/Head'
import { Notice } from '../../../shell/kit/notices/Notice'
import { Toasts } from '../../../shell/kit/notices/Toasts'
import { focusFirstField } from '../focus-first-field'

export type StepProps = {
  operator: OperatorView
  /** The operator as the main process knows them now; their record says which step is next. */
  onDone(operator: OperatorView): void
  onAccountLogout(): void
}

type Warned = OperatorView & { onboardingWarning?: string }

/** What was saved here but did not reach the cloud is read before the next step takes its place. */
export function finishStep({ onboardingWarning, ...operator }: Warned, onDone: StepProps['onDone']): void {
  if (onboardingWarning) alert(onboardingWarning)
  onDone(operator)
}

/** One step between the PIN and the program: questions at the left, what they are for at the right, on in the corner. */
export function OnboardingStep({
  above,
  title,
  text,
  aside,
  footer,
  busy,
  error,
  submit,
  submitDisabled,
  logoutLabel = 'Sair desta conta',
  onSubmit,
  onAccountLogout,
  children,
}: {
  above: string
  title: string
  text: ReactNode
  aside?: ReactNode
  footer?: string
  busy: false | string
  error: string
  submit: string
  submitDisabled?: boolean
  logoutLabel?: string
  onSubmit(fields: FormData): void
  onAccountLogout?(): void
  children: ReactNode
}) {
  function send(event: FormEvent<HTMLFormElement>) {
    event.preventDefault()
    if (!busy && !submitDisabled) onSubmit(new FormData(event.currentTarget))
  }
  return (
    <div className="frame">
      <header className="bar gate-bar">
        <BrandLogo />
        {onAccountLogout && (
          <IconButton icon={LogOut} label={logoutLabel} disabled={!!busy} onClick={onAccountLogout} />
        )}
      </header>
      <form ref={focusFirstField} className="split" onSubmit={send}>
        <section className="work">
          <Head level={1} above={above} title={title} below={text} />
          {children}
        </section>
        <section className="aside">
          {aside}
          {footer && <small className="quiet">{footer}</small>}
          <Notice type="error">{error}</Notice>
        </section>
        <NextStep type="submit" shortcut="Enter" busy={busy} disabled={submitDisabled}>
          {submit}
        </NextStep>
      </form>
      <Toasts />
    </div>
  )
}

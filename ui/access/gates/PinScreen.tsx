import { type FormEvent, useEffect, useState } from 'react'
import { Button } from '../../shell/kit/buttons/Button'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { UpdateBanner } from '../../updates/UpdateNotice'
import { SavedCompanySwitcher } from './account/SavedCompanySwitcher'
import { CompanySign } from './CompanySign'
import { GateFrame } from './GateFrame'
import { AccessPIN519, usePinEntry } from './pin-entry'
import { RecoverPinDialog } from './RecoverPinDialog'

/** Who is at the till? */
export function PinScreen({
  companyName,
  maintenance,
  busy,
  message,
  recoveryRefusal,
  onMessage,
  onPin,
  onAccountLogout,
}: {
  companyName: string
  /** A technician is at work in the company. */
  maintenance: boolean
  busy: boolean
  message: string
  /** Why a forgotten PIN gets no new one at this computer. */
  recoveryRefusal: string
  onMessage(message: string): void
  onPin(pin: string): void
  onAccountLogout(): void
}) {
  const entry = usePinEntry('pin')
  const [recovering, setRecovering] = useState(false)
  const { clear } = entry

  // biome-ignore lint/correctness/useExhaustiveDependencies: a refused PIN is typed anew, from the first digit on.
  useEffect(() => {
    if (message) clear()
  }, [message])

  function submit(event: FormEvent) {
    event.preventDefault()
    if (!busy) onPin(entry.pins.pin)
  }

  return (
    <GateFrame
      account={maintenance ? 'Acesso técnico temporário' : 'QuorvoOnline'}
      busy={busy}
      onLogout={onAccountLogout}
      start={<SavedCompanySwitcher />}
    >
      <form className="split" onSubmit={submit} noValidate>
        <CompanySign companyName={companyName} maintenance={maintenance} />
        <section className="aside">
          <Head
            above="ACESSO AO CAIXA"
            title="Digite seu PIN"
            below="Use o PIN escolhido por você ou pelo administrador."
          />
          <AccessPIN519 label="PIN do operador" autoComplete="current-password" autoFocus {...entry.field('pin')} />
          <Notice type={message.startsWith('PIN administrativo') ? 'success' : 'error'}>{message}</Notice>
          <Button look="ghost" onClick={() => (recoveryRefusal ? onMessage(recoveryRefusal) : setRecovering(true))}>
            Recuperar PIN do administrador
          </Button>
          <UpdateBanner onDone={entry.resume} />
          {entry.pad}
        </section>
        <NextStep
          type="submit"
          shortcut="Enter"
          busy={busy}
          hint={<span aria-hidden="true">confirma o PIN e abre o caixa</span>}
        >
          Entrar no PDV
        </NextStep>
      </form>
      {recovering && (
        <RecoverPinDialog
          onClose={() => setRecovering(false)}
          onRecovered={() => {
            setRecovering(false)
            onMessage('PIN administrativo alterado. Entre com o novo PIN.')
          }}
        />
      )}
    </GateFrame>
  )
}

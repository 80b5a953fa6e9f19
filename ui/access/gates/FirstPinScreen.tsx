import { type FormEvent, type KeyboardEvent, useEffect } from 'react'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { UpdateBanner } from '../../updates/UpdateNotice'
import { GateFrame } from './GateFrame'
import { AccessPIN519, usePinEntry } from './pin-entry'

/** The owner of a new company chooses the PIN that opens everything. */
export function FirstPinScreen({
  companyName,
  busy,
  message,
  onPins,
  onAccountLogout,
}: {
  companyName: string
  busy: boolean
  message: string
  onPins(pins: { pin: string; confirmPin: string }): void
  onAccountLogout(): void
}) {
  const entry = usePinEntry('pin', 'confirmPin')
  const { clear } = entry

  // biome-ignore lint/correctness/useExhaustiveDependencies: what is refused cannot be read under its dots; both are typed anew.
  useEffect(() => {
    if (message) clear()
  }, [message])

  function submit(event: FormEvent) {
    event.preventDefault()
    if (!busy) onPins(entry.pins)
  }

  /** Enter behind the first PIN means the second. */
  function goOn(event: KeyboardEvent<HTMLFormElement>) {
    const { pin, confirmPin } = entry.pins
    const isTyped = event.key === 'Enter' && event.target instanceof HTMLInputElement
    if (!isTyped || pin.length < 4 || confirmPin) return
    event.preventDefault()
    event.currentTarget.querySelector<HTMLElement>('[name="confirmPin"]')?.focus()
  }

  return (
    <GateFrame account={companyName || 'QuorvoOnline'} logoutLabel="Sair" busy={busy} onLogout={onAccountLogout}>
      <form className="split" onSubmit={submit} onKeyDown={goOn}>
        <section className="sign">
          <p>
            <img src="./favicon.svg" alt="" />
            <small>Primeiro acesso protegido</small>
          </p>
          <h1>Escolha o PIN do administrador.</h1>
          <p>Não existe mais PIN padrão. O proprietário define agora um código exclusivo para este PDV.</p>
          <ul className="caption">
            <li>
              <b>De 4 a 8 números</b>
              <p>Evite sequências, números repetidos e datas fáceis.</p>
            </li>
            <li>
              <b>PIN individual</b>
              <p>Depois você poderá criar operadores com PINs diferentes.</p>
            </li>
          </ul>
        </section>
        <section className="aside">
          <Head
            above="CRIAÇÃO DO PIN PRINCIPAL"
            title="Defina seu acesso administrativo"
            below="Este PIN será solicitado para configurações, cancelamentos e ações protegidas."
          />
          <AccessPIN519
            label="Novo PIN do administrador"
            autoComplete="new-password"
            autoFocus
            {...entry.field('pin')}
          />
          <AccessPIN519 label="Confirmar PIN" autoComplete="new-password" {...entry.field('confirmPin')} />
          <Notice type="error">{message}</Notice>
          <UpdateBanner onDone={entry.resume} />
          {entry.pad}
        </section>
        <NextStep type="submit" shortcut="Enter" busy={busy}>
          Criar PIN e continuar
        </NextStep>
      </form>
    </GateFrame>
  )
}

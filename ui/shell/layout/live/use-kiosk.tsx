import { type ReactNode, useEffect, useState } from 'react'
import { rendererApi } from '../../client'
import { errorMessage } from '../../error-message'
import { PinAuthorizationDialog } from '../../kit/dialogs/PinAuthorizationDialog'
import { notify } from '../../kit/notices/notify'

/** The computer as nothing but a till. Anybody may lock it; only an administrator's PIN gives it back. */
export function useKiosk(onChange: () => void): { locked: boolean; toggle(): Promise<void>; dialog: ReactNode } {
  const [locked, setLocked] = useState(false)
  const [asking, setAsking] = useState(false)

  useEffect(() => {
    let here = true
    rendererApi.invoke('window:kiosk-status').then(
      ({ enabled }) => here && setLocked(enabled),
      () => {
        // Unlocked, as far as anybody knows.
      },
    )
    return () => {
      here = false
    }
  }, [])

  async function toggle() {
    onChange()
    if (locked) {
      setAsking(true)
      return
    }
    try {
      setLocked((await rendererApi.invoke('window:kiosk-lock')).enabled)
      notify('Modo caixa em tela cheia ativado')
    } catch (failure) {
      notify(errorMessage(failure, 'Não foi possível ativar o modo caixa.'), 'error')
    }
  }

  const dialog = asking && (
    <PinAuthorizationDialog
      title="Sair do modo caixa"
      description="Digite um PIN de proprietário ou administrador. O atalho F11 também abre esta confirmação."
      confirmLabel="Sair da tela cheia"
      danger
      onClose={() => setAsking(false)}
      onConfirm={async ({ pin }) => {
        setLocked((await rendererApi.invoke('window:kiosk-unlock', { pin })).enabled)
        setAsking(false)
        onChange()
        notify('Modo caixa liberado')
      }}
    />
  )
  return { locked, toggle, dialog }
}

import { flushSync } from 'react-dom'
import { textOf } from '../../../common/fields'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'

let choosing = false

const tell = (failure: unknown) => notify(errorMessage(failure, 'Não foi possível carregar a imagem.'), 'error')

/**
 * Asks for a photo for the record that has the focus. A telephone's picture takes its time, and whoever saves meanwhile
 * means the record with it: the save waits until it is there.
 */
export async function choosePhoto(
  take: (path: string) => void,
  failed: (failure: unknown) => void = tell,
): Promise<void> {
  // The second half of a double press would ask for another one.
  if (choosing) return
  choosing = true
  const saveNow = holdSave(document.activeElement?.closest('form'))
  try {
    const path = textOf((await rendererApi.invoke('product:choose-image'))?.path)
    if (path) flushSync(() => take(path))
    saveNow(true)
  } catch (failure) {
    saveNow(false)
    failed(failure)
  } finally {
    choosing = false
  }
}

/** Keeps a form from being sent. What it answers lets go of it, and sends it if somebody wanted that meanwhile. */
function holdSave(form: HTMLFormElement | null | undefined): (wanted: boolean) => void {
  const place = form?.closest('[role="dialog"]') ?? form
  let asked = false
  const hold = (event: Event) => {
    if (event instanceof KeyboardEvent && !(event.key === 'Enter' && event.ctrlKey)) return
    event.preventDefault()
    event.stopPropagation()
    asked = true
    notify('A foto ainda está chegando. O cadastro é salvo em seguida.')
  }
  const kinds = ['keydown', 'submit']
  for (const kind of kinds) place?.addEventListener(kind, hold, true)
  return wanted => {
    for (const kind of kinds) place?.removeEventListener(kind, hold, true)
    if (wanted && asked && form?.isConnected) form.requestSubmit()
  }
}

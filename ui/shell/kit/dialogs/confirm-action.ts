/** Asks a yes-or-no question over everything else. The safe answer has the focus. */
export function confirmAction(message: string): Promise<boolean> {
  const before = document.activeElement
  const dialog = document.createElement('dialog')
  dialog.className = 'modal app-confirm-dialog'
  dialog.dataset.quorvoBlockingUi = 'true'
  dialog.setAttribute('aria-label', 'Confirmar ação')
  dialog.append(
    element('header', '', element('h2', '', 'Confirmar ação')),
    element('div', 'modal-viewport', element('p', '', message)),
  )
  const back = button('Voltar', 'btn ghost')
  const confirm = button('Confirmar', 'btn primary')
  dialog.append(element('footer', '', back, confirm))

  return new Promise(resolve => {
    const answer = (yes: boolean) => {
      dialog.remove()
      if (before instanceof HTMLElement && before.isConnected) before.focus({ preventScroll: true })
      resolve(yes)
    }
    back.onclick = () => answer(false)
    confirm.onclick = () => answer(true)
    dialog.oncancel = event => {
      event.preventDefault()
      answer(false)
    }
    // The screen's own keys do not hear what is typed here, and Tab stays between the two answers.
    dialog.onkeydown = event => {
      event.stopPropagation()
      if (event.key !== 'Tab') return
      event.preventDefault()
      const other = document.activeElement === back ? confirm : back
      other.focus()
    }
    document.body.append(dialog)
    dialog.showModal()
    back.focus()
  })
}

function element(name: string, className: string, ...children: (Node | string)[]): HTMLElement {
  const made = document.createElement(name)
  made.className = className
  made.append(...children)
  return made
}

function button(label: string, className: string): HTMLButtonElement {
  const made = element('button', className, label) as HTMLButtonElement
  made.type = 'button'
  return made
}

/* The interface may be broken or missing, so this needs nothing of it: no module, no style sheet, no program. */
;(() => {
  const panelId = 'startup-recovery463'
  // The renderer's ready event sets this for good. From then on showRecovery returns at once, so a
  // script that fails later cannot cover a working interface.
  let ready = false

  function showRecovery() {
    // The timer and several failed scripts may all call this; the id check keeps it to one panel.
    if (ready || document.getElementById(panelId)) return
    const panel = element(
      'section',
      'position:fixed;inset:0;z-index:2147483647;display:grid;place-items:center;padding:24px;background:#f7f9fc;color:#17233b;font:16px/1.5 "Segoe UI",Arial,sans-serif',
    )
    panel.id = panelId
    panel.setAttribute('role', 'alert')
    const card = element(
      'div',
      'max-width:520px;padding:32px;border:1px solid #dce4ed;border-radius:20px;background:#fff;box-shadow:0 12px 40px #17233b14',
    )
    const button = element(
      'button',
      'border:0;border-radius:10px;padding:14px 20px;background:#0864dc;color:#fff;font:inherit;cursor:pointer',
      'Tentar abrir novamente',
    )
    button.type = 'button'
    button.onclick = () => location.reload()
    card.append(
      element('h1', 'margin:0 0 12px;font-size:22px', 'Vamos recuperar a abertura do caixa'),
      element(
        'p',
        'margin:0 0 20px',
        'A interface local não terminou de abrir. Seus dados permanecem salvos neste computador. Tente novamente; esta ação não precisa de internet.',
      ),
      button,
    )
    panel.append(card)
    document.body.append(panel)
    button.focus()
  }

  function element(name, style, text = '') {
    const made = document.createElement(name)
    made.style.cssText = style
    made.textContent = text
    return made
  }

  // Twelve seconds without the ready event count as a failed start.
  const timer = setTimeout(showRecovery, 12_000)
  // Runs at once, so the script must come after the root element: placed in the head it would find
  // neither root nor a body to append the panel to.
  if (!document.getElementById('root')) showRecovery()
  // A script that does not load says so only to those who listen on the way down.
  window.addEventListener('error', event => event.target instanceof HTMLScriptElement && showRecovery(), true)
  // A start that takes longer than the timer still ends well: the panel, if already shown, is
  // taken away again.
  window.addEventListener(
    'quorvo:renderer-ready',
    () => {
      ready = true
      clearTimeout(timer)
      document.getElementById(panelId)?.remove()
    },
    { once: true },
  )
})()

import { useEffect, useRef } from 'react'
import { Link } from 'react-router'
import { Kbd } from '../kit/buttons/Kbd'
import { normalizeShortcut } from '../shortcuts/key-text'
import { useShell } from './shell'

/** The way to the till, in the corner of the screens from which a day begins. */
export function OpenTill() {
  const { menu, vertical, shortcuts } = useShell('menu', 'vertical', 'shortcuts')
  const link = useRef<HTMLAnchorElement>(null)
  // Enter goes on to selling.
  useEffect(() => link.current?.focus({ preventScroll: true }), [])
  if (!menu.some(({ route }) => route === vertical.posPath)) return null
  return (
    <Link ref={link} className="next primary" to={vertical.posPath}>
      <span>
        Abrir frente de caixa
        <Kbd>{normalizeShortcut(shortcuts.open_pdv)}</Kbd>
      </span>
    </Link>
  )
}

import './folded-notice.css'
import { ChevronDown, LoaderCircle, X } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { Icon } from '../buttons/Icon'
import { IconButton } from '../buttons/IconButton'
import { type NoticeType, noticeIcons } from './Notice'

/**
 * A notice where there is room for two lines. All that it has to say unfolds for whoever wants to read it, and a press
 * on it leaves the next key where it belongs.
 */
export function FoldedNotice({
  type,
  busy,
  words,
  children,
  onRead,
  onClose,
}: {
  type: NoticeType
  busy?: boolean
  words: ReactNode
  children: ReactNode
  /** It was unfolded. */
  onRead?(): void
  onClose?(): void
}) {
  const [open, setOpen] = useState(false)
  return (
    <div className={`notice ${type} long-notice`} role="status" aria-live="polite">
      <span aria-busy={busy}>
        <Icon of={busy ? LoaderCircle : noticeIcons[type]} />
      </span>
      <p>{words}</p>
      <details
        onMouseDown={event => event.preventDefault()}
        onToggle={event => {
          setOpen(event.currentTarget.open)
          onRead?.()
        }}
      >
        <summary className="icon-btn" aria-label="Ler tudo">
          <Icon of={ChevronDown} />
        </summary>
        {/* Closed, it would say everything a second time to whoever searches the page. */}
        {open && <div className="popup">{children}</div>}
      </details>
      {onClose && <IconButton icon={X} label="Fechar aviso" onClick={onClose} />}
    </div>
  )
}

import './update-notice.css'
import { Download, LoaderCircle, TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import type { ResultOf } from '../../main/program/channels'
import { rendererApi } from '../shell/client'
import { errorMessage } from '../shell/error-message'
import { Button } from '../shell/kit/buttons/Button'
import { Icon } from '../shell/kit/buttons/Icon'
import { PopupPanel } from '../shell/kit/choices/PopupPanel'
import { Notice, type NoticeType } from '../shell/kit/notices/Notice'
import { usePush } from '../shell/layout/live/use-push'
import { useOnce } from '../shell/layout/use-once'
import { UpdateAuthorizationDialog } from './UpdateAuthorizationDialog'
import {
  atTheGate,
  atWork,
  isUpdateRunning,
  isWorthTelling,
  type KnownUpdate,
  newVersionOf,
  type UpdateWords,
  whileSelling,
} from './words'

/** What the notice needs of its screen. */
type Around = {
  /** Where there is a place for messages. */
  notify?(message: string, type?: NoticeType): void
  /** The next key belongs to the screen again. */
  onDone?(): void
}

/** On the screens of somebody who has not entered yet. */
export const UpdateBanner = (around: Around) => <UpdateNotice words={atTheGate} {...around} />

/** In the head of every screen. */
export const UpdatePanel = ({ compact = false, ...around }: Around & { compact?: boolean }) => (
  <UpdateNotice words={compact ? whileSelling : atWork} {...around} />
)

/** A newer version, in one quiet line that opens to all there is to read and do. It takes no room from the work. */
function UpdateNotice({ words, notify, onDone }: Around & { words: UpdateWords }) {
  const [update, setUpdate] = useState<KnownUpdate>({})
  const [closedVersion, setClosedVersion] = useState<string>()
  const [open, setOpen] = useState(false)
  const [authorizing, setAuthorizing] = useState(false)
  const [failure, setFailure] = useState('')

  const learn = (news: KnownUpdate) => setUpdate(before => ({ ...before, ...news }))
  usePush('app:update-state', news => {
    // What went wrong before says nothing of how it stands now.
    setFailure('')
    learn(news)
  })
  useOnce(() => {
    rendererApi.invoke('app:update:status').then(learn, () => {
      // The next push says how it stands.
    })
  })

  const version = newVersionOf(update)
  const { status, mandatory, message, publicUrl, progress = 0 } = update
  const failed = status === 'error'
  const busy = authorizing || isUpdateRunning(update, words)
  const title = words.titles[status ?? 'idle'] ?? 'Atualização disponível'
  const percent = Math.min(100, Math.max(0, Math.round(progress)))

  /** Where a screen has a place for messages it is told there; otherwise the line opens. */
  function tellFailure(text: string) {
    setFailure(text)
    if (notify) notify(text, 'error')
    else setOpen(true)
  }

  function closeDialog() {
    setAuthorizing(false)
    onDone?.()
  }

  function started(result: ResultOf<'app:update:install'>) {
    closeDialog()
    learn(result)
    if (result.switching || result.installing) notify?.('Atualização confirmada. O PDV vai instalar e reabrir sozinho.')
    else if (result.status === 'ready') notify?.('Pacote validado. Concluindo a troca de versão...')
  }

  function notStarted(text: string) {
    closeDialog()
    learn({ status: 'error', error: text, message: 'A atualização não iniciou. O PDV continua aberto.' })
    tellFailure(text)
  }

  async function openPage() {
    setFailure('')
    try {
      await rendererApi.invoke('app:update:open-page')
    } catch (error) {
      tellFailure(errorMessage(error, 'A página da atualização não está disponível.'))
    }
  }

  function dismiss() {
    setClosedVersion(version)
    onDone?.()
    rendererApi.invoke('app:update:dismiss', { version }).catch(() => {
      // It is away here; after the next start it may come back.
    })
  }

  const told = isWorthTelling(update, words) && version !== closedVersion
  const error = failure || (failed && update.error)
  // The dialog keeps its place while the line comes and goes: nobody types a PIN twice.
  return (
    <>
      {told && (
        <div className="update-notice">
          <PopupPanel
            name={words.heading}
            open={open}
            onOpen={setOpen}
            label={
              <span aria-busy={busy} className={failed || mandatory ? 'waits' : undefined}>
                <Icon of={busy ? LoaderCircle : failed ? TriangleAlert : Download} />
                <span>{words.line ?? title}</span>
              </span>
            }
          >
            <small className="quiet">{mandatory ? 'ATUALIZAÇÃO IMPORTANTE' : words.heading}</small>
            <b>{title}</b>
            <small>
              Instalada: {update.currentVersion || '—'} • Nova: {version}
            </small>
            <p>{message || `A versão ${version} ${words.isThere}.`}</p>
            <Notice type="error">{error}</Notice>
            {words.tellsSwitching && update.notes && <p className="caption quiet">{update.notes.slice(0, 320)}</p>}
            {percent > 0 && percent < 100 && (
              <label className="caption">
                {percent}%
                <progress value={percent} max={100} />
              </label>
            )}
            <div className="choices">
              {!busy && (
                <Button look="ghost" onClick={dismiss}>
                  {words.dismiss}
                </Button>
              )}
              {(publicUrl || failed || status === 'published_unavailable') && (
                <Button look="ghost" onClick={openPage}>
                  {failed ? 'Baixar pelo site' : words.page}
                </Button>
              )}
              {status !== 'published_unavailable' && status !== 'installing' && (
                <Button
                  busy={busy && words.busy}
                  onClick={() => {
                    setFailure('')
                    setOpen(false)
                    setAuthorizing(true)
                  }}
                >
                  {failed ? 'Tentar novamente' : words.start}
                </Button>
              )}
            </div>
          </PopupPanel>
        </div>
      )}
      {authorizing && <UpdateAuthorizationDialog onClose={closeDialog} onStarted={started} onFailed={notStarted} />}
    </>
  )
}

/*
 * Brings together creating, restoring and deleting backups, the cloud switch and the recovery key.
 * Two requests feed it: one for local copies alone and one that also asks the cloud, so the local
 * list need not wait for the network. Deleting and switching the cloud do not run directly; the
 * click stores a protected action, the PIN dialog asks for the PIN, and the action runs with it.
 * Restoring has its own dialog, and after it succeeds the buttons that create, restore or delete
 * stay disabled. Successful changes end in a reload of both requests.
 */
import './backups.css'
import { useEffect, useRef, useState } from 'react'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { Button } from '../../../shell/kit/buttons/Button'
import { PinAuthorizationDialog } from '../../../shell/kit/dialogs/PinAuthorizationDialog'
import { Head } from '../../../shell/kit/figures/Head'
import { EmptyState } from '../../../shell/kit/lists/EmptyState'
import { RequestFailed } from '../../../shell/kit/lists/RequestFailed'
import { Skeleton } from '../../../shell/kit/lists/Skeleton'
import { notify } from '../../../shell/kit/notices/notify'
import { useRequest } from '../../../shell/request'
import { isSettingsPanelActive } from '../../../shell/settings/SettingsSectionFrame'
import { formatDateTimeShort } from '../../../shell/words/dates'
import { CopyList } from './CopyList'
import { type Copy, cloudCopies, localCopies } from './copies'
import { createdWords } from './created-words'
import { cloudSwitch, deletion, type ProtectedAction } from './protected-actions'
import { RestoreDialog } from './RestoreDialog'
import { toggleRestoreChoice } from './restore-choice'

/**
 * Shared by the calls that have no failure text of their own.
 */
const tellFailure = (failure: unknown) => notify(errorMessage(failure), 'error')

/** The company's copies here and in the cloud: making, deleting and bringing them back. */
export function BackupSettingsSection() {
  // The cloud may take long to answer; what lies on this computer stands here at once.
  const here = useRequest('backup:list', { cloud: false })
  const everywhere = useRequest('backup:list')
  // Company, policy, privacy and last backup come from the fuller answer once it is there. While
  // that request is busy or has brought nothing, the local answer stands in, also during a reload.
  const known = everywhere.busy || !everywhere.data ? here.data : everywhere.data
  const [creating, setCreating] = useState(false)
  // Three cases: undefined keeps the dialog closed, an empty object opens it to restore from a
  // file, and an object with a copy restores that one from a list.
  const [restoring, setRestoring] = useState<{ copy?: Copy }>()
  // Set after a successful restore and never set back here, so no new backup, restore or deletion
  // can be started from this section while it remains on screen.
  const [restarting, setRestarting] = useState(false)
  // Kept here and not in the dialog, so the choice of what to restore survives closing and
  // reopening it.
  const [groups, setGroups] = useState(['full'])
  const [asked, setAsked] = useState<ProtectedAction>()

  // Holds the newest reload function. The effect below depends on `active` alone and would
  // otherwise call the one from the render in which it was set up.
  const reload = useRef(() => {})
  reload.current = () => {
    here.reload()
    everywhere.reload()
  }
  // What is wiped in another area has left a copy here.
  const active = isSettingsPanelActive()
  const left = useRef(false)
  useEffect(() => {
    // Reloads on coming back, not on first display, when the requests have just been made.
    // Starting active, `left` is false and nothing happens; leaving sets it to true; returning
    // reloads and sets it to false again. The check must stand before the assignment, which would
    // wipe the mark.
    if (active && left.current) reload.current()
    left.current = !active
  }, [active])

  const privacy = known?.privacy
  // Only an explicit false counts as off, so the cloud appears as on until the privacy data has
  // arrived.
  const companyOn = privacy?.cloudBackupEnabled !== false
  const platformOn = privacy?.globalCloudEnabled !== false
  // Both the company and the platform must allow it. The two are kept apart because the text names
  // who switched it off, and because the company's button is disabled while the platform's switch
  // is off.
  const cloudOn = companyOn && platformOn
  // The numbers apply when the policy or one of its fields is undefined, as before the first
  // answer. They only fill the texts here; nothing is rotated by them in this component.
  const {
    localDailyKeep = 10,
    cloudKeep = 12,
    dailyKeep = 10,
    checkpointKeep = 2,
    checkpointEveryDays = 3,
  } = known?.policy ?? {}
  // Each list reads its own request and not `known`. A slow or failed cloud answer therefore does
  // not touch the local list, and the cloud list does not show the local request's answer in its
  // place.
  const local = here.data ? localCopies(here.data) : []
  const cloud = everywhere.data ? cloudCopies(everywhere.data) : []

  async function create() {
    setCreating(true)
    // Fixed before the call, so the words chosen afterwards judge the result by what was really
    // asked for. A missing value counts as yes.
    const withCloud = privacy?.effectiveCloudEnabled !== false
    try {
      const result = await rendererApi.invoke('backup:create', { type: 'manual', cloud: withCloud })
      // createdWords returns the arguments for notify as a list, which is spread here.
      notify(...createdWords(result, withCloud))
      // Reached on success only; a failed attempt leaves the lists as they are.
      reload.current()
    } catch (failure) {
      tellFailure(failure)
    } finally {
      setCreating(false)
    }
  }

  const openFolder = () => rendererApi.invoke('backup:open-folder').catch(tellFailure)
  const copyKey = () =>
    rendererApi
      .invoke('backup:key:copy')
      .then(({ keyHint }) => {
        notify(`Chave copiada. Identificação ${keyHint}. Guarde em local seguro.`)
        // Fetches the privacy data again, which holds the key identification shown beside the
        // buttons.
        reload.current()
      })
      .catch(tellFailure)
  const exportKey = () =>
    rendererApi
      .invoke('backup:key:export')
      .then(result => {
        // An answer without `ok` is not a failure: it gets no message, and the reload still
        // follows.
        if ('ok' in result) notify('Chave de recuperação exportada com segurança')
        reload.current()
      })
      .catch(tellFailure)

  return (
    <section id="backups">
      <Head
        title="Backups e restauração"
        below="Backups locais continuam ativos mesmo quando o Cloud é desligado. Exclusão e restauração exigem PIN administrativo."
      >
        <Button busy={creating && 'Criando...'} disabled={restarting} onClick={create}>
          Criar backup agora
        </Button>
      </Head>
      <div>
        <div className="setting">
          <span className="two">
            {cloudOn ? 'Backup Cloud ativado' : 'Backup Cloud desativado'}
            <small>
              {cloudOn
                ? `${dailyKeep} dias recentes + ${checkpointKeep} pontos espaçados a cada ${checkpointEveryDays} dias.`
                : platformOn
                  ? 'Desligado para esta empresa. Os backups locais continuam.'
                  : 'Pausado pelo administrador da plataforma. Os backups locais continuam.'}
            </small>
          </span>
          <Button disabled={!platformOn || !known} onClick={() => setAsked(cloudSwitch(!companyOn))}>
            {companyOn ? 'Desligar Cloud' : 'Ativar Cloud'}
          </Button>
        </div>
        <div className="setting">
          <span className="two">
            Cofre privado • {known?.companyName || 'Empresa atual'}
            <small>Identificação da chave: {privacy?.keyHint || '—'}</small>
          </span>
          <span className="row-actions">
            <Button look="ghost" onClick={copyKey}>
              Copiar chave
            </Button>
            <Button look="ghost" onClick={exportKey}>
              Exportar chave
            </Button>
          </span>
        </div>
        <div className="setting">
          <span className="two">
            Último backup: {known?.lastBackupAt ? formatDateTimeShort(known.lastBackupAt) : 'ainda não realizado'}
            <small>
              {local.length} backup(s) local(is) • limite {localDailyKeep}
              <br />
              {everywhere.data ? cloud.length : '…'} backup(s) Cloud • rotação automática até {cloudKeep}
            </small>
          </span>
          <span className="row-actions">
            <Button look="ghost" onClick={openFolder}>
              Abrir pasta local
            </Button>
            <Button look="ghost" disabled={restarting} onClick={() => setRestoring({})}>
              Restaurar de um arquivo
            </Button>
          </span>
        </div>
      </div>

      <div className="settings">
        <CopyList
          title="Backups locais"
          below="Neste computador."
          copies={local}
          disabled={restarting}
          onRestore={copy => setRestoring({ copy })}
          onDelete={ids => setAsked(deletion('local', ids))}
        >
          {here.error ? (
            <RequestFailed error={here.error} onRetry={here.reload} />
          ) : here.data ? (
            <EmptyState title="Nenhum backup local" text="Crie a primeira cópia segura agora." />
          ) : (
            <Waiting />
          )}
        </CopyList>
        <CopyList
          title="Backups Cloud"
          below="Cópias criptografadas desta conta."
          copies={cloud}
          disabled={restarting}
          onRestore={copy => setRestoring({ copy })}
          onDelete={ids => setAsked(deletion('cloud', ids))}
        >
          {everywhere.busy ? (
            <Waiting />
          ) : everywhere.error || everywhere.data?.policy.error ? (
            <RequestFailed error={everywhere.error || everywhere.data!.policy.error!} onRetry={everywhere.reload} />
          ) : (
            <EmptyState
              title="Nenhum backup Cloud"
              text={
                cloudOn
                  ? 'Crie uma cópia para enviar ao Cloud.'
                  : 'Ative o Cloud ou continue apenas com backups locais.'
              }
            />
          )}
        </CopyList>
      </div>

      {restoring && (
        <RestoreDialog
          copy={restoring.copy}
          groups={groups}
          onToggle={value => setGroups(toggleRestoreChoice(groups, value))}
          onClose={() => setRestoring(undefined)}
          onRestored={message => {
            setRestoring(undefined)
            // Set together with closing the dialog, so the buttons behind it are already disabled
            // when it disappears.
            setRestarting(true)
            notify(message)
          }}
        />
      )}
      {asked && (
        <PinAuthorizationDialog
          title={asked.title}
          description={asked.description}
          confirmLabel={asked.confirmLabel}
          danger={asked.danger}
          onClose={() => setAsked(undefined)}
          onConfirm={async ({ pin }) => {
            // Awaited first on purpose. If the action rejects, for instance over the PIN, the
            // lines below do not run: the dialog stays open, no success is announced and nothing
            // is reloaded.
            await asked.run(pin)
            setAsked(undefined)
            notify(asked.done, asked.doneAs)
            reload.current()
          }}
        />
      )}
    </section>
  )
}

/**
 * Stands in for a list whose request has not answered yet, so that waiting is not mistaken for
 * having no backups. It may be declared below its use because the component reads it only when
 * rendering, after the module has loaded.
 */
const Waiting = () => (
  <div className="skeletons" aria-busy="true">
    <Skeleton>Backup de um dia qualquer</Skeleton>
    <Skeleton>Backup de outro dia</Skeleton>
  </div>
)

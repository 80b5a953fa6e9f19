/*
 * Shows one link between this company and another, and offers what its status allows. Entering the
 * other company starts at once, while accepting and ending first open a PIN dialog, whose
 * confirmation makes the call and has the overview read again. Nothing is changed in the link held
 * here: its new status arrives through the shared screen state.
 */
import { LogIn, Unlink, X } from 'lucide-react'
import { type Ref, useState } from 'react'
import { openSavedCompany } from '../../../../ui/access/gates/account/saved-companies'
import { rendererApi } from '../../../../ui/shell/client'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import { Keys } from '../../../../ui/shell/kit/buttons/Keys'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { PinAuthorizationDialog } from '../../../../ui/shell/kit/dialogs/PinAuthorizationDialog'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { formatDateTimeShort } from '../../../../ui/shell/words/dates'
import type { Link } from '../../main/links/overview'
import type { Branches } from '../frame/use-branches'
import { relationOf, standingOf } from './words'

type Props = { screen: Branches; link: Link; corner: Ref<HTMLButtonElement>; onClose(): void }

/** One company that this one knows, with its one next step. */
export function LinkColumn({ screen, link, corner, onClose }: Props) {
  const { busy, run, failure } = screen
  const { id, status, otherId, otherName, canAccept } = link
  // Which authorization is being asked for; undefined keeps the dialog shut. The value also
  // becomes the end of the channel name, `branches:accept` or `branches:revoke`, so renaming it
  // here changes the call that is made.
  const [approves, approve] = useState<'accept' | 'revoke'>()
  const enter = () => run('enter', () => openSavedCompany(otherId))
  // Refusing an invitation and ending a link are the same `revoke` request; only the words follow
  // the status.
  const ending = status === 'pending' ? 'Recusar' : 'Desvincular'
  // Shared by the three possible buttons, of which one is shown at a time. Whichever it is takes
  // the corner ref, so the list's keys reach it, and it stays locked while anything runs.
  const step = { ref: corner, shortcut: 'Ctrl+Enter', disabled: busy !== '' }
  // `canAccept` decides first, then the status. An invitation that can be accepted here gets the
  // acceptance, an active link the look at its stock. What remains, an invitation that waits for
  // the other side or a link that has ended, gets the way into the other company.
  return (
    <>
      <section className="aside" aria-label={otherName}>
        <Head above={standingOf(link)} title={otherName} below={relationOf(link)}>
          <IconButton icon={X} label="Fechar" onClick={onClose} />
        </Head>
        <p className="quiet">
          Convite de {link.created_by.name} • {formatDateTimeShort(link.created_at)}
        </p>
        {status === 'pending' && !canAccept && (
          <Notice>Entre na outra empresa e aceite em Filiais e transferências.</Notice>
        )}
        <Notice type="error">{failure.of === 'enter' && failure.message}</Notice>
        {status !== 'revoked' && (
          <Keys
            label="Este vínculo"
            keys={[
              ...(status === 'active' || canAccept
                ? [{ id: 'enter', label: 'Entrar nesta empresa', icon: LogIn, disabled: busy !== '' }]
                : []),
              { id: 'revoke', label: ending, icon: Unlink, disabled: busy !== '' },
            ]}
            onPress={key => (key === 'enter' ? enter() : approve('revoke'))}
          />
        )}
      </section>
      {canAccept ? (
        <NextStep {...step} onClick={() => approve('accept')}>
          Aceitar vínculo
        </NextStep>
      ) : status === 'active' ? (
        <NextStep
          {...step}
          hint={`de ${otherName}`}
          onClick={() => {
            // The part alone would open on whatever source was chosen before, so this company is
            // set as well. Should the link end meanwhile, the shared state falls back to the own
            // company.
            screen.setSource(otherId)
            screen.show('stock')
          }}
        >
          Consultar estoque
        </NextStep>
      ) : (
        <NextStep {...step} busy={busy === 'enter'} hint="Quem opera entra com o seu PIN." onClick={enter}>
          Entrar nesta empresa
        </NextStep>
      )}
      {approves && (
        <PinAuthorizationDialog
          title={
            approves === 'accept'
              ? `Aceitar vínculo com ${otherName}`
              : status === 'pending'
                ? 'Recusar convite'
                : 'Encerrar vínculo'
          }
          description="Use o PIN de administrador da empresa atual. A autorização não compartilha o PIN com a outra loja."
          pinLabel="PIN de administrador"
          cancelLabel="Voltar"
          onClose={() => approve(undefined)}
          onConfirm={async ({ pin }) => {
            // A rejected call leaves the function here: the dialog stays open, since only
            // `approve(undefined)` removes it, and no success is reported. The reload at the end
            // is not awaited, as the dialog is gone by then.
            await rendererApi.invoke(`branches:${approves}`, { id, pin })
            approve(undefined)
            notify('Vínculo atualizado.')
            screen.load()
          }}
        />
      )}
    </>
  )
}

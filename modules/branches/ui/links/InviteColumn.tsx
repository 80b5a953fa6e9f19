/*
 * Prepares the invitation of another company saved on this computer, in the column that stands
 * there while no link is chosen. The candidates come from the accounts of the shared overview; the
 * choice and the name are kept here until the invitation has gone out. Sending runs under the name
 * `invite`, which ties the busy button and the error notice to this one action.
 */
import { type Ref, useState } from 'react'
import { rendererApi } from '../../../../ui/shell/client'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Field } from '../../../../ui/shell/kit/fields/Field'
import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { Resting } from '../frame/Parts'
import type { Branches } from '../frame/use-branches'

/** Another company of this computer is asked to become a branch. Its own administrator has to accept. */
export function InviteColumn({ screen, corner }: { screen: Branches; corner: Ref<HTMLButtonElement> }) {
  const { found, run, busy, failure } = screen
  const others = found?.accounts.filter(({ tenantId }) => tenantId !== found.tenantId) ?? []
  // Links of whatever status count here, ended ones too. Such a company is not proposed by itself,
  // but it stays in the list and can be picked.
  const linked = new Set(found?.links.map(({ otherId }) => otherId))
  const [chosen, choose] = useState('')
  const [name, setName] = useState('')
  // An empty `chosen` means that nobody has picked yet, and the first company without a link is
  // proposed. With A linked and B not, B already stands in the field; with both linked the field
  // stays empty and the button locked.
  const tenantId = chosen || (others.find(other => !linked.has(other.tenantId))?.tenantId ?? '')

  const invite = () =>
    run('invite', async () => {
      // If this call fails, the lines after it are skipped and the typed name stays for another
      // try. If it succeeds, the overview is read anew before the notice, so that the new link is
      // already known and the proposal above moves on.
      await rendererApi.invoke('branches:invite', { tenantId, branchLabel: name })
      await screen.read()
      notify('Convite preparado. Entre na outra empresa e aceite em Filiais e transferências.')
      setName('')
    })

  return (
    <>
      <Resting screen={screen}>
        <div className="branch-invite">
          <Field label="Empresa salva neste PC">
            <select className="input" value={tenantId} onChange={event => choose(event.target.value)}>
              <option value="">Selecione uma empresa</option>
              {others.map(other => (
                <option key={other.tenantId} value={other.tenantId}>
                  {other.name}
                </option>
              ))}
            </select>
          </Field>
          <Field label="Nome da filial no vínculo">
            <input
              className="input"
              maxLength={100}
              placeholder="Ex.: Filial Centro"
              value={name}
              onChange={event => setName(event.target.value)}
            />
          </Field>
          {found && !others.length && <Notice>Primeiro adicione a outra conta em Mais → Trocar empresa.</Notice>}
          <Notice type="error">{failure.of === 'invite' && failure.message}</Notice>
        </div>
      </Resting>
      <NextStep
        ref={corner}
        shortcut="Ctrl+Enter"
        busy={busy === 'invite'}
        disabled={!tenantId || busy !== ''}
        hint={tenantId ? 'A outra empresa aceita com seu administrador.' : 'Escolha uma empresa salva.'}
        onClick={invite}
      >
        Convidar como filial
      </NextStep>
    </>
  )
}

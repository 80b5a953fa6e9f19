/*
 * Saves and removes the CSC of one environment, in the cloud first and then in this computer's
 * settings. The local copy is touched only after the cloud has answered and the answer has been
 * checked, so a failed call leaves it as it was. The company is noted before the call and compared
 * after it, and what goes back to the caller passes through withoutSecrets.
 */
import { textOf } from '../../../common/fields'
import { fiscalEnvironmentCredentials } from '../../../common/fiscal/credentials'
import { type FiscalEnvironment, statedEnvironment } from '../../../common/fiscal/mode'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { getSecureSetting, getSetting, setSecureSetting, setSettings } from '../../frame/settings'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { saysSomething } from '../../server/answer'
import { mergeLocalCertificateSummary } from '../certificate/summary'
import { applyFiscalCloudSnapshot } from '../mode/snapshot'
import { changeCloudSetUp, configurationOf } from './cloud-config'
import { cscIdOf } from './store-config'
import { withoutSecrets } from './without-secrets'

/* The taxpayer's code for the QR code on each receipt: one for each environment, with the number it is filed under. */

const environmentOf = (value: unknown): FiscalEnvironment => statedEnvironment(value) ?? 'homologation'
const nameOf = (environment: FiscalEnvironment) => (environment === 'production' ? 'produção' : 'homologação')

export async function saveCsc(form: { environment?: unknown; csc?: unknown; cscId?: unknown } = {}) {
  // Taken before the wait: if the company changes while the cloud is answering, the assertion
  // below keeps the code out of the wrong company's settings.
  const company = tenantRequestContext()
  const environment = environmentOf(form.environment)
  const name = nameOf(environment)
  const csc = textOf(form.csc)
  const cscId = cscIdOf(form.cscId)
  if (!cscId) throw new Error(`Informe o ID CSC de ${name}. Use o identificador da mesma linha do código na SEFAZ.`)
  // The code may be left empty if one is held here or marked as configured; so the ID can be
  // corrected without typing the code again.
  const known = getSecureSetting(`nfce_csc_${environment}`) || getSetting(`nfce_csc_configured_${environment}`) === '1'
  if (!csc && !known) throw new Error(`Informe o código CSC de ${name}.`)

  const answer = await changeCloudSetUp('/api/fiscal/config', { environment, csc, cscId }, 20_000)
  assertTenantRequestContext(company)
  const stored = fiscalEnvironmentCredentials(configurationOf(answer), environment)
  // An answer without an error isn't enough: it must show the code as configured under the very ID
  // that was sent. Both IDs go through cscIdOf, so that they are compared in the same form.
  if (!stored.configured || cscIdOf(stored.cscId) !== cscId)
    throw new Error(
      `O Cloud recebeu os dados, mas não confirmou o CSC de ${name}. Confira o código e o ID da mesma linha na SEFAZ.`,
    )

  setSecureSetting(`nfce_csc_${environment}`, csc)
  setSettings({ [`nfce_csc_id_${environment}`]: cscId, [`nfce_csc_configured_${environment}`]: '1' })
  appendRuntimeLog(`CSC fiscal salvo separadamente: ambiente=${environment}; id=${cscId}; modo do caixa preservado.`)
  return withoutSecrets(mergeLocalCertificateSummary(answer))
}

export async function removeCsc(form: { environment?: unknown } = {}) {
  const company = tenantRequestContext()
  const environment = environmentOf(form.environment)
  const answer = await changeCloudSetUp('/api/fiscal/config/csc/remove', { environment }, 25_000)
  assertTenantRequestContext(company)
  // Only an explicit false counts as a refusal; an answer without ok goes on to clear the local
  // copy.
  if (answer.ok === false) throw new Error(`O Cloud não confirmou a remoção do CSC de ${nameOf(environment)}.`)
  setSettings({
    [`secure_nfce_csc_${environment}`]: '',
    [`nfce_csc_id_${environment}`]: '',
    [`nfce_csc_configured_${environment}`]: '0',
  })
  // Applied after the clearing, and only if the answer has content, so that an empty one isn't
  // taken for a set-up.
  if (saysSomething(answer)) applyFiscalCloudSnapshot(answer)
  return withoutSecrets(mergeLocalCertificateSummary(answer))
}

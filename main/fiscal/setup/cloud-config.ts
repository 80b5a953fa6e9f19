import { type Fields, textOf } from '../../../common/fields'
import { type FiscalConfiguration, normalizeFiscalDefaults } from '../../../common/fiscal/configuration'
import { firstFilled, fiscalBooleanServer } from '../../../common/fiscal/credentials'
import { firstPresent, resolveFiscalMode } from '../../../common/fiscal/mode'
import { isRecord, type JsonRecord, recordOf } from '../../../common/json'
import { deviceFingerprint } from '../../frame/settings'
import { saysSomething } from '../../server/answer'
import { forgetCloudAnswers } from '../../server/memory'
import { type CloudRecord, type CloudRequest, serverRequest } from '../../server/request'
import { localNfseConfig } from './local-config'

/** The configuration inside an answer of the cloud: its member `config`, or the answer itself. */
export const configurationOf = (answer: unknown): Fields => {
  const record = recordOf(answer)
  return isRecord(record.config) ? record.config : record
}

let changes = 0

/** Whoever stores an answer about the set-up looks whether this number is still the one from before the question. */
export const setUpChanges = (): number => changes

/** Changes the set-up in the cloud. What was asked before, and comes late, must not undo it here. */
export async function changeCloudSetUp(path: string, form: object, timeout: number): Promise<CloudRecord> {
  const body = { ...form, fingerprint: deviceFingerprint() }
  try {
    return await serverRequest(path, { method: 'POST', body, timeout, retries: 0, priority: 'interactive' })
  } finally {
    // A failure too may have come after the change.
    changes++
    forgetCloudAnswers()
  }
}

type SetUpQuestion = { fresh?: boolean } & CloudRequest

/** The company's set-up as the cloud keeps it, in the cloud's own answer. `fresh`: none that is remembered. */
export async function readCloudFiscalConfiguration({
  fresh = false,
  ...request
}: SetUpQuestion = {}): Promise<CloudRecord> {
  const before = changes
  const answer = await serverRequest('/api/fiscal/config', {
    timeout: 20_000,
    retries: 0,
    priority: 'interactive',
    cacheTtl: fresh ? 0 : 60_000,
    ...request,
  })
  return before === changes ? answer : readCloudFiscalConfiguration({ fresh: true, ...request })
}

/** As above, for whoever stores the answer or acts on it: one that says nothing must not pass for an empty set-up. */
export async function readStatedSetUp(question: SetUpQuestion): Promise<CloudRecord> {
  const answer = await readCloudFiscalConfiguration(question)
  if (!saysSomething(answer)) throw new Error(textOf(answer.error) || 'O Cloud não informou a configuração fiscal.')
  return answer
}

/** One environment's code: the cloud keeps its own to itself, so that this computer's copy fills the gap. */
function codesOf(cloud: Fields, local: Fields, environment: 'Production' | 'Homologation'): Fields {
  const [code, id, configured] = [`csc${environment}`, `cscId${environment}`, `csc${environment}Configured`]
  return {
    [code]: firstFilled(cloud, code) || firstFilled(local, code),
    [id]: firstFilled(cloud, id) || firstFilled(local, id),
    [configured]: fiscalBooleanServer(cloud[configured]) || fiscalBooleanServer(local[configured]),
  }
}

const statesMode = (config: Fields) =>
  firstPresent(config, 'trainingMode', 'fiscalTrainingMode', 'fiscal_training_mode', 'environment') !== undefined

/**
 * What the cloud says laid over what this computer knows: what it doesn't mention stays, and so do this computer's issue
 * mode and the codes that only it has.
 */
export function overLocalConfig(cloud: Fields): FiscalConfiguration {
  const local = localNfseConfig()
  return normalizeFiscalDefaults({
    ...local,
    ...cloud,
    ...(statesMode(cloud) && resolveFiscalMode(cloud)),
    enabled: firstPresent(cloud, 'enabled', 'fiscalEnabled') ?? local.enabled,
    ...(isSetIssueMode(local.issueMode) && { issueMode: local.issueMode }),
    ...codesOf(cloud, local, 'Production'),
    ...codesOf(cloud, local, 'Homologation'),
  })
}

const isSetIssueMode = (mode: unknown) => mode === 'automatic' || mode === 'ask'

/** An answer of the cloud with the configuration in it completed in this way. */
export function mergeLocalNfseConfig(answer: unknown): JsonRecord {
  const config = overLocalConfig(configurationOf(answer))
  return isRecord(answer) && isRecord(answer.config) ? { ...answer, config } : config
}

import { type Fields, textOf } from '../../../common/fields'
import { complaintText } from '../../../common/fiscal/status'
import { isRecord, type JsonRecord, recordOf } from '../../../common/json'

/* Which failures tell of the issuer's own data, and whether the cloud still says so when it is asked anew. */

const issuerField = 'cnpj|endere[çc]o|inscri[çc][ãa]o|ibge'
const issuerError = new RegExp(
  `cadastro fiscal incompleto|munic[íi]pio inv[áa]lido|(emitente|emissor).*(${issuerField})|(${issuerField}).*(emitente|emissor)`,
  'is',
)
const recipientError =
  /(?=.*(destinat[áa]rio|consumidor|cliente))(?=.*(cnpj|\bcpf\b|endere[çc]o|cep|ibge|munic[íi]pio|inscri[çc][ãa]o))/is
const partyError =
  /cnpj|inscri[çc][ãa]o estadual|endere[çc]o|\buf\b|munic[íi]pio|c[óo]digo ibge|\bcep\b|regime tribut[áa]rio/i

function issuerReadinessNeedsRefresh(status: unknown): boolean {
  const { errors } = recordOf(status)
  return Array.isArray(errors) && errors.some(error => issuerError.test(complaintText(error)))
}

type Pair = { config: Fields; status: Fields }

/** A remembered complaint about the issuer may be out of date: it counts only once the cloud has repeated it. */
export async function refreshIssuerReadiness({
  config,
  status,
  fetchFresh,
}: Pair & { fetchFresh: () => Promise<Partial<Pair> | null | undefined> }): Promise<Pair> {
  if (!issuerReadinessNeedsRefresh(status)) return { config, status }
  let fresh: JsonRecord = {}
  try {
    fresh = recordOf(await fetchFresh())
  } catch {
    // A cloud that does not answer has taken nothing back.
  }
  const complete =
    isRecord(fresh.config) && isRecord(fresh.status) && Array.isArray(fresh.status.errors) && fresh.status.checks
  return complete ? { config: fresh.config as Fields, status: fresh.status as Fields } : { config, status }
}

type FiscalPartyFailure = { title: string; action: string; raw: string }

/** Whose data a refusal is about; null when it is about neither party. */
export function fiscalPartyFailure(error: unknown): FiscalPartyFailure | null {
  const raw = textOf(error)
  const titles: [rule: RegExp, title: string][] = [
    [recipientError, 'Confira os dados fiscais do destinatário.'],
    [issuerError, 'O cadastro fiscal do emitente precisa de conferência.'],
    [partyError, 'A validação fiscal não foi concluída.'],
  ]
  const title = titles.find(([rule]) => rule.test(raw))?.[1]
  return title ? { title, action: `Motivo informado: ${raw}`, raw } : null
}

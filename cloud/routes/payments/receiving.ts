/*
 * Keeps two decisions on PIX, the mode and the manual key, each with the time it was made. Both
 * POST routes pass through decidePix and then answer with what holds now, so a sender whose
 * decision came too late learns the newer one. The version goes out with every answer and rises
 * whenever a decision is taken over.
 */
import { type CompanyRoutes, number, Refusal, text } from '../../ask'
import type { Company } from '../../state'

type Decisions = Pick<Company, 'pixMode' | 'manualPix'>

/**
 * The owner decides how the company receives PIX: at a register, which may have been alone since (`agoMs`), or in the portal.
 * Whatever was decided last holds, however late it is heard of.
 */
export function decidePix(company: Company, decisions: Partial<Decisions>, agoMs = 0): void {
  // Dated by this clock from the age alone, so the register's own clock does not matter. A
  // negative age counts as now, or a decision dated ahead would block later ones.
  const at = Date.now() - Math.max(0, agoMs)
  company.pix ??= { version: 0, decidedAt: {} }
  const { decidedAt } = company.pix
  for (const what of Object.keys(decisions) as (keyof Decisions)[]) {
    // Each kind is judged by itself. A mode chosen 10 minutes ago loses to one chosen 5 minutes
    // ago, yet a key sent with it may still pass. On equal times the later arrival wins.
    if (at < (decidedAt[what] ?? 0)) continue
    Object.assign(company, { [what]: decisions[what] })
    decidedAt[what] = at
    company.pix.version++
  }
}

const versionOf = ({ pix }: Company) => ({ pixVersion: pix?.version ?? 0 })
/**
 * With no manual key the spread adds nothing, and configured is false.
 */
const keyOf = (company: Company) => ({
  ok: true,
  configured: company.manualPix !== null,
  ...company.manualPix,
  ...versionOf(company),
})

export const receivingRoutes: CompanyRoutes = {
  'GET /api/integrations/status': ({ company }) => ({
    ok: true,
    pixMode: company.pixMode,
    mercadoPagoConnected: company.connectedProviders.includes('mercadopago'),
    pagBankConnected: company.connectedProviders.includes('pagbank'),
    stoneConnected: company.connectedProviders.includes('stone'),
    pointConfigured: company.connectedProviders.includes('mercadopago'),
    manualPixConfigured: company.manualPix !== null,
    ...versionOf(company),
  }),
  'GET /api/integrations/pix-manual': ({ company }) => keyOf(company),
  'POST /api/integrations/pix-manual': ({ company, body }) => {
    const { pixKey, keyType, merchantName, city, agoMs } = body
    if (!text(pixKey)) throw new Refusal(422, 'Informe a chave Pix.')
    // The key is replaced as a whole: a name or city that was not sent is not kept from before.
    decidePix(company, { manualPix: { pixKey, keyType, merchantName, city } }, number(agoMs))
    return keyOf(company)
  },
  'POST /api/integrations/pix-preference': ({ company, body }) => {
    decidePix(company, { pixMode: text(body.mode) }, number(body.agoMs))
    return { ok: true, pixMode: company.pixMode, ...versionOf(company) }
  },
}

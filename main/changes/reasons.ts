/** A run that only looks whether there is news asks for nothing to be sent. */
const passive = new Set(['background-poll'])

/** Follows a push that somebody asked for meanwhile: a short one again, for what is still in the outboxes. */
const short = new Set(['coalesced-local-sync'])

/** What moves stock or money between the tills goes first, and alone, so that it is one short request. */
const criticalWords = [
  'sale-created',
  'venda',
  'pagamento',
  'devolucao',
  'estorno',
  'cancelamento',
  'baixa de estoque',
  'ajuste de estoque',
  'reposicao',
  'entrada de lote',
  'entrada de estoque',
  'recebimento',
  'desperdicio',
  'consumo interno',
  'nota de entrada',
]

/** The Host's catalog is sent before the rest, which may name its products. */
const catalogWords = [
  'produto',
  'product',
  'catalogo',
  'categoria',
  'foto',
  'imagem',
  'biblioteca compartilhada',
  'fracionamento',
  'variacao',
  'catalog-',
]

type SyncReasons = {
  normalized: string[]
  requestedPush: boolean
  criticalInventory: boolean
  catalogMutation: boolean
  /** Everything else: finance, people, the company's figures. */
  forceFullSnapshot: boolean
}

const normalizeSyncReason = (reason: unknown): string =>
  String(reason ?? '')
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .trim()
    .toLowerCase()

/** Decides by the words of the reasons what a run sends. */
export function classifySyncReasons(reasons: readonly unknown[]): SyncReasons {
  const normalized = reasons.map(normalizeSyncReason).filter(Boolean)
  const names = (words: string[]) => normalized.some(reason => words.some(word => reason.includes(word)))
  const requestedPush = normalized.some(reason => !passive.has(reason))
  const criticalInventory = names(criticalWords)
  const catalogMutation = names(catalogWords)
  const wider = normalized.some(reason => !passive.has(reason) && !short.has(reason))
  return {
    normalized,
    requestedPush,
    criticalInventory,
    catalogMutation,
    forceFullSnapshot: wider && !criticalInventory && !catalogMutation,
  }
}

/**
 * The reasons that are still owed a full snapshot: a closing that met a sale in one run must not wait for the next
 * closing until the company sees its figures.
 */
export const reasonsForFullSnapshot = (reasons: readonly string[]): string[] =>
  classifySyncReasons(reasons).forceFullSnapshot
    ? []
    : reasons.filter(reason => classifySyncReasons([reason]).forceFullSnapshot)

/*
 * Puts a link's standing and relation into words; a status neither active nor pending reads as
 * ended.
 */
import type { Link } from '../../main/links/overview'

const standings: Record<string, string> = { active: 'Vínculo aprovado', pending: 'Aguardando aceite' }

export const standingOf = ({ status }: Link): string => standings[status] ?? 'Vínculo encerrado'

export const relationOf = ({ relation, label_a, label_b }: Link): string =>
  relation === 'branch' ? `${label_a} → Filial ${label_b}` : 'Lojas parceiras'

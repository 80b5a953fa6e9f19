/*
 * Keeps the links between companies of this computer, as rows of `links` in the shared hub. A link
 * starts as pending in `invite`, becomes active when the invited side accepts it with a pin, and
 * ends as revoked from either side. `settle` writes the last two steps and leaves it to its
 * callers to check the state before. Other modules ask `assertLinked` before they touch another
 * company's records, and `linkedTo` lists the active partners.
 */
import { randomUUID } from 'node:crypto'
import { type Fields, textOf } from '../../../../common/fields'
import { authorizeOwnerAdminPin } from '../../../../main/access/authorize'
import { sameTenant } from '../../../../main/database/companies/active-account'
import type { RowOf } from '../../../../main/database/schema/table'
import { statement } from '../../../../main/database/statements'
import { insertRow } from '../../../../main/database/write-row'
import { now } from '../../../../main/frame/clock'
import { currentActor } from '../actor'
import { companyName, isKnownCompany, ownCompany, savedCompanies } from '../hub/companies'
import { hub, hubRow } from '../hub/hub'
import { links } from '../hub/tables'
import { type Marks, standingsOf } from '../transfers/standing'

export type LinkRow = RowOf<typeof links>

/**
 * Looks in both directions, since the row holds the inviter in `a` and the invited in `b`. Without
 * the second half, B could invite A while A's invitation to B exists, and the pair would have two
 * rows.
 */
const linkBetween = (one: string, other: string): LinkRow | undefined =>
  statement<LinkRow>(hub(), 'SELECT * FROM links WHERE (a = @one AND b = @other) OR (a = @other AND b = @one)').get({
    one,
    other,
  })

/** Two companies see nothing of each other before owners of both have said so. */
export function assertLinked(one: string, other: string): void {
  if (sameTenant(one, other)) throw new Error('Selecione outra empresa.')
  // No row, a pending one and a revoked one all count as not linked, and get the same message as a
  // company that is not known here.
  const isActive = linkBetween(one, other)?.status === 'active'
  if (!isActive || !isKnownCompany(one) || !isKnownCompany(other))
    throw new Error('O vínculo precisa ser aprovado pelos administradores das duas empresas.')
}

/** The companies that this one may look into. */
export const linkedTo = (tenantId: string): string[] =>
  statement<{ other: string }>(
    hub(),
    `SELECT CASE a WHEN @tenantId THEN b ELSE a END AS other FROM links
     WHERE status = 'active' AND @tenantId IN (a, b) ORDER BY rowid`,
  )
    .all({ tenantId })
    .map(({ other }) => other)

/**
 * A missing label should come out empty, so that `invite` can fall back on the company's name with
 * `||`.
 */
const label = (value: unknown) => textOf(value).slice(0, 160)

export function invite(request: Fields): { ok: true; id: string } {
  const own = ownCompany()
  const saved = savedCompanies()
  const other = saved.find(({ tenantId }) => sameTenant(tenantId, request.tenantId))
  if (!other || sameTenant(other.tenantId, own)) throw new Error('Selecione outra empresa salva neste computador.')
  const known = linkBetween(own, other.tenantId)
  // Inviting again makes no second row: a pending or active link gives back its own id, even when
  // the other side was the one that invited. That does not accept it. A revoked link is refused on
  // the next line and stays as it ended.
  if (known && known.status !== 'revoked') return { ok: true, id: known.id }
  if (known) throw new Error('O vínculo anterior foi encerrado. Confira o histórico antes de reabrir a relação.')
  const [id, stamp] = [randomUUID(), now()]
  insertRow(hub(), links, {
    id,
    a: own,
    b: other.tenantId,
    label_a: label(request.originLabel) || companyName(own, saved),
    label_b: label(request.branchLabel) || other.name,
    relation: request.relation === 'partner' ? 'partner' : 'branch',
    status: 'pending',
    created_by: JSON.stringify(currentActor()),
    created_at: stamp,
    updated_at: stamp,
  })
  return { ok: true, id }
}

const approve = (pin: unknown) => authorizeOwnerAdminPin(pin, 'autorizar o vínculo entre lojas', 'pin')

export function acceptLink({ id, pin }: Fields): { ok: true } {
  const own = ownCompany()
  const link = hubRow<LinkRow>('links', id)
  // Acceptance belongs to side `b` alone: the company that sent the invitation can't approve it
  // for the other one.
  if (link?.status !== 'pending' || !sameTenant(link.b, own)) throw new Error('Convite não disponível.')
  approve(pin)
  settle(link, 'active', JSON.stringify(currentActor()))
  return { ok: true }
}

export function revokeLink({ id, pin }: Fields): { ok: true } {
  const own = ownCompany()
  const link = hubRow<LinkRow>('links', id)
  if (!link || ![link.a, link.b].some(side => sameTenant(side, own))) throw new Error('Vínculo não encontrado.')
  approve(pin)
  // Transfers in both directions count. A cancelled one is left out by its status, but one that
  // has arrived may still be 'open' here, so the standing decides below. With no rows nothing
  // stands in the way.
  const open = statement<Marks>(
    hub(),
    `SELECT id, source, destination, kind, status, dispatched, received FROM transfers
     WHERE status = 'open' AND ((source = @a AND destination = @b) OR (source = @b AND destination = @a))`,
  ).all({ a: link.a, b: link.b })
  const standing = standingsOf(open)
  if (open.some(transfer => standing(transfer) !== 'received'))
    throw new Error('Conclua ou cancele os pedidos e transferências antes de desvincular.')
  // `settle` overwrites `accepted_by` each time, so the old value is handed back to keep who
  // accepted. For an invitation that was never accepted it stays null.
  settle(link, 'revoked', link.accepted_by)
  return { ok: true }
}

function settle({ id }: LinkRow, status: string, acceptedBy: string | null): void {
  statement(hub(), 'UPDATE links SET status = ?, accepted_by = ?, updated_at = ? WHERE id = ?').run(
    status,
    acceptedBy,
    now(),
    id,
  )
}

/*
 * Draws the foot of an invoice review and tells the user what still stands in the way of the
 * entry. The same facts, namely how many lines are selected, which decisions are open, whether it
 * is paid and whether a supplier is lacking, set the button's state, its name and its hint. The
 * name and the hint each pick the first case that applies, so an order changed in one may no
 * longer suit the other.
 */
import type { ReactNode } from 'react'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Check } from '../../shell/kit/choices/Check'
import { noticeIcons } from '../../shell/kit/notices/Notice'
import { packageQuestion } from './model/packages'
import { type InvoiceReview, leftOut } from './model/review'
import type { Decisions } from './sections'
import type { Reviewing } from './use-review'

type FootProps = {
  reviewing: Reviewing
  /** The invoice is there already: this corrects its entry. */
  isCorrection: boolean
  decisions: Decisions
  confirmed: boolean
  onConfirm(confirmed: boolean): void
  onEnter(): void
  onClose(): void
}

/** What is left out, why it goes no further, and the entry itself. */
export function Foot(props: FootProps) {
  const { reviewing, isCorrection, decisions, onEnter, onClose } = props
  const { review, start, busy } = reviewing
  const { open } = decisions
  // With 10 lines of which 3 are left out, 7 are selected; at 0 the button is disabled.
  const selected = review.lines.length - leftOut(review)
  return (
    <>
      <Left {...props} />
      <Button disabled={busy} onClick={onClose}>
        Cancelar
      </Button>
      <NextStep
        busy={busy && (isCorrection ? 'Atualizando entrada...' : 'Lançando nota e estoque...')}
        disabled={!start || start.paid || !selected || open.length > 0 || lacksSupplier(review)}
        hint={hintOf(reviewing, selected, open)}
        onClick={onEnter}
      >
        {stepName(reviewing, isCorrection, selected, open)}
      </NextStep>
    </>
  )
}

/**
 * Packages are part of `open` and are asked for first: with 5 open, 2 of them packages, the button
 * names 2 packages, and once these are settled, 3 products. A paid invoice skips both, since its
 * hint sends the user elsewhere.
 */
function stepName(
  { review, start }: Reviewing,
  isCorrection: boolean,
  selected: number,
  open: Decisions['open'],
): string {
  if (!selected) return 'Marque os produtos para importar'
  const packages = open.filter(packageQuestion).length
  if (packages && !start?.paid) return `Defina ${packages} embalagem(ns)`
  if (open.length && !start?.paid) return `Defina ${open.length} produto(s)`
  if (isCorrection) return 'Atualizar esta entrada sem duplicar'
  return review.updateStock ? 'Lançar nota e atualizar estoque' : 'Lançar nota sem atualizar estoque'
}

/**
 * Only the mode 'existing' needs a choice; in another mode an empty id holds nothing up.
 */
const lacksSupplier = ({ supplierMode, supplierId }: InvoiceReview): boolean =>
  supplierMode === 'existing' && !supplierId

/**
 * Goes from what can't be solved here to what can, and gives the count and the shortcut only when
 * none of these obstacles is left.
 */
function hintOf({ review, start }: Reviewing, selected: number, open: Decisions['open']): string {
  if (start?.paid) return 'Corrija os itens nos detalhes da nota'
  if (open.length) return `Falta decidir: ${names(open.map(({ description }) => description))}`
  if (lacksSupplier(review)) return 'Escolha o fornecedor existente'
  return `${selected} de ${review.lines.length} itens • Ctrl+Enter`
}

/** "Leite, macarrão e mais 3" */
function names(all: readonly string[]): string {
  // Five names give the first two and "mais 3". For one or two, `more` is -1 or 0 and the names
  // stand alone.
  const [some, more] = [all.slice(0, 2), all.length - 2]
  return new Intl.ListFormat('pt-BR').format(more > 0 ? [...some, `mais ${more}`] : some)
}

/**
 * A refusal takes the place of everything else. The confirmation is asked for only when some lines
 * stay out and some go in: 3 of 10 out reads as 7 of 10 imported. With none or all left out, the
 * quiet text stands.
 */
function Left({ reviewing: { review, refusal }, confirmed, onConfirm }: FootProps): ReactNode {
  const [out, all] = [leftOut(review), review.lines.length]
  if (refusal)
    return (
      <p role="alert" className="loss save-state">
        <Icon of={noticeIcons.error} />
        {refusal}
      </p>
    )
  if (out > 0 && out < all)
    return (
      <Check long checked={confirmed} onChange={onConfirm}>
        Importar somente {all - out} de {all} itens. Confirmo que {out} ficarão fora desta entrada. O financeiro mantém
        o valor total da nota.
      </Check>
    )
  return <p className="quiet">Nada é lançado antes de você confirmar. O que foi preenchido fica aqui até lá.</p>
}

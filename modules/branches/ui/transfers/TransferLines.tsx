/*
 * Lists the goods of a transfer in one of two ways. With a plan for receiving, each line tells
 * which record it goes to and can be given another through the product dialog; the choice goes to
 * `match` of the shared screen, and the new plan comes back through the props. Without a plan the
 * lines are for reading only and show the stock before and after in the companies concerned. Both
 * ways share the same layout for the goods themselves.
 */
import { type ReactNode, useState } from 'react'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { formatQuantity6 } from '../../../../ui/shell/words/formats'
import type { ShownLine } from '../../main/transfers/detail'
import type { PlannedLine } from '../../main/transfers/receive'
import type { Branches, OpenTransfer } from '../frame/use-branches'
import { ChooseProduct } from './ChooseProduct'

/**
 * A product may come in several variants, so its id alone would not tell the rows apart.
 */
const keyOf = ({ productId, variantId }: ShownLine) => `${productId}:${variantId}`

/**
 * A side that is missing counts as 0, so a product without earlier stock reads as rising from
 * zero.
 */
const change = (before: number | undefined, after: number | undefined) =>
  `${formatQuantity6(before ?? 0)} → ${formatQuantity6(after ?? 0)}`

type Props = { screen: Branches; transfer: OpenTransfer }

/** The goods, and what they do to both stocks. */
export const TransferLines = (props: Props) =>
  props.transfer.plan ? <ArrivingLines {...props} /> : <SentLines of={props.transfer} />

/** Where they arrive, the lines that need a choice come first. */
function ArrivingLines({ screen, transfer }: Props) {
  // The line whose record is being chosen; undefined keeps the dialog shut.
  const [choosing, choose] = useState<PlannedLine>()
  // A line with an error counts 0 and one without counts 1, so A fine, B in error, C fine becomes
  // B, A, C; equal ones keep their order. `toSorted` makes a copy, as the plan is state and must
  // not be rearranged. The plan is there for certain, because `TransferLines` comes here only with
  // one.
  const lines = transfer.plan!.lines.toSorted((one, other) => Number(!one.error) - Number(!other.error))
  return (
    <>
      <ul className="entries">
        {lines.map(line => (
          <li key={keyOf(line)}>
            <Goods of={line}>
              {line.error ? (
                <small className="loss">{line.error}</small>
              ) : (
                <small className="quiet">
                  {line.targetName}: {change(line.before, line.after)} {line.unit}
                </small>
              )}
            </Goods>
            <Button
              look={line.error ? 'plain' : 'ghost'}
              aria-label={`Escolher cadastro para ${line.name}`}
              disabled={screen.busy !== ''}
              onClick={() => choose(line)}
            >
              {line.error ? 'Escolher cadastro' : 'Rever'}
            </Button>
          </li>
        ))}
      </ul>
      {choosing && (
        <ChooseProduct
          screen={screen}
          line={choosing}
          onClose={() => choose(undefined)}
          onChosen={async target => {
            // `match` gives back true once the new plan is set, and only then does the dialog
            // close; otherwise it stays open and shows why. The choice is stored under the product
            // alone, even where the line is one variant of it.
            if (await screen.match(choosing.productId, target)) choose(undefined)
          }}
        />
      )}
    </>
  )
}

const SentLines = ({ of: { detail } }: { of: OpenTransfer }) => (
  <ul className="entries">
    {detail.lines.map(line => {
      // Product and variant must both fit, or the figures of another variant would be shown.
      // Without a receipt line nothing is found, and the stock at the destination is left out.
      const arrived = detail.receiptLines.find(
        ({ sourceProductId, sourceVariantId }) =>
          sourceProductId === line.productId && sourceVariantId === line.variantId,
      )
      return (
        <li key={keyOf(line)}>
          <Goods of={line}>
            <small className="quiet">
              Origem: {change(line.sourceBefore ?? line.stock, line.sourceAfter ?? line.after)}
              {line.destinationAfter !== undefined &&
                ` • Destino previsto: ${change(line.destinationBefore, line.destinationAfter)}`}
              {arrived && ` • Destino: ${change(arrived.before, arrived.after)}`}
            </small>
            {line.previewError && <small className="loss">{line.previewError}</small>}
            {line.previewNote && <small className="quiet">{line.previewNote}</small>}
          </Goods>
        </li>
      )
    })}
  </ul>
)

/**
 * Filtering drops an absent variant name together with its slash: 'Camisa / Azul' with one,
 * 'Camisa' without.
 */
const Goods = ({ of: line, children }: { of: ShownLine; children: ReactNode }) => (
  <span className="two grow">
    <span>
      <b>
        {formatQuantity6(line.quantity)} {line.unit}
      </b>{' '}
      {[line.name, line.variantName].filter(Boolean).join(' / ')}
      {line.barcode && <small className="quiet"> {line.variantBarcode || line.barcode}</small>}
    </span>
    {children}
  </span>
)

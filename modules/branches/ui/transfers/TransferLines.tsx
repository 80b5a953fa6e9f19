import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { formatQuantityPlain } from '../../../../ui/shell/words/formats'
import type { ShownLine, TransferDetail } from '../../main/transfers/detail'
import type { PlannedLine, ReceivePlan } from '../../main/transfers/receive'

const keyOf = ({ productId, variantId }: ShownLine) => `${productId}:${variantId}`

const change = (before: number | undefined, after: number | undefined) =>
  `${formatQuantityPlain(before ?? 0)} → ${formatQuantityPlain(after ?? 0)}`

/** The goods, and what they do to both stocks. Where they arrive, the lines that need a choice come first. */
export function TransferLines({
  detail,
  plan,
  busy,
  onChoose,
}: {
  detail: TransferDetail
  plan: ReceivePlan | undefined
  busy: boolean
  onChoose(line: PlannedLine): void
}) {
  if (plan) {
    const lines = plan.lines.toSorted((one, other) => Number(!one.error) - Number(!other.error))
    return (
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
            <Button look={line.error ? 'plain' : 'ghost'} disabled={busy} onClick={() => onChoose(line)}>
              {line.error ? 'Escolher cadastro' : 'Rever'}
            </Button>
          </li>
        ))}
      </ul>
    )
  }
  return (
    <ul className="entries">
      {detail.lines.map(line => {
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
}

const Goods = ({ of: line, children }: { of: ShownLine; children: React.ReactNode }) => (
  <span className="two grow">
    <span>
      <b>
        {formatQuantityPlain(line.quantity)} {line.unit}
      </b>{' '}
      {[line.name, line.variantName].filter(Boolean).join(' / ')}
    </span>
    {children}
  </span>
)

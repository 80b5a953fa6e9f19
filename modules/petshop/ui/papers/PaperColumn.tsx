import './papers.css'
import { FileDown, X } from 'lucide-react'
import type { ReactNode, Ref } from 'react'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import { Keys } from '../../../../ui/shell/kit/buttons/Keys'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Line } from '../../../../ui/shell/kit/figures/Line'
import { Notice } from '../../../../ui/shell/kit/notices/Notice'
import { petStatusLabel } from '../../common/status-labels'
import { useSteps } from '../frame/use-steps'
import { type Paper, printPaper, savePaper } from './paper'

/** Without a value there is no line. */
export type BillLine = readonly [name: string, value: ReactNode]

export const Bill = ({ lines }: { lines: readonly BillLine[] }) => (
  <dl className="bill">
    {lines.map(
      ([name, value]) =>
        value && (
          <Line key={name} name={name}>
            {value}
          </Line>
        ),
    )}
  </dl>
)

/** One frozen paper: whose it is, and the ways to hand it over. */
export function PaperColumn({
  kind,
  id,
  number,
  status,
  title,
  lines,
  corner,
  onClose,
  children,
}: {
  kind: Paper
  id: number
  number: string
  status: string
  title: string
  lines: readonly BillLine[]
  corner: Ref<HTMLButtonElement>
  onClose(): void
  children?: ReactNode
}) {
  const { busy, step, failure } = useSteps(number)
  return (
    <>
      <section className="aside" aria-label={number}>
        <Head above={`${number} • ${petStatusLabel(status)}`} title={title}>
          <IconButton icon={X} label="Fechar" onClick={onClose} />
        </Head>
        <Notice type="error">{failure}</Notice>
        <Bill lines={lines} />
        {children}
        <Keys
          label={title}
          keys={[{ id: 'pdf', label: 'PDF', icon: FileDown, disabled: busy !== '' }]}
          onPress={() => step('pdf', () => savePaper(kind, id))}
        />
      </section>
      <NextStep
        ref={corner}
        shortcut="Ctrl+Enter"
        busy={busy === 'print'}
        disabled={busy !== ''}
        onClick={() => step('print', () => printPaper(kind, id))}
      >
        Imprimir
      </NextStep>
    </>
  )
}

/*
 * Prints a tutor's or an animal's record or saves it as a PDF. While one step runs, its name is in
 * busy: that button shows it, and both are disabled.
 */
import { FileDown, Printer } from 'lucide-react'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { useSteps } from '../frame/use-steps'
import { printPaper, savePaper } from '../papers/paper'

/** The record on paper. */
export function SheetButtons({ kind, of: { id, name } }: { kind: 'tutor' | 'pet'; of: { id: number; name: string } }) {
  const { busy, step } = useSteps(name)
  // An answer from printPaper takes precedence; the words of success stand in for null or
  // undefined.
  const print = async () => (await printPaper(kind, id)) ?? 'Ficha enviada para impressão.'
  return (
    <>
      <Button icon={Printer} busy={busy === 'print'} disabled={busy !== ''} onClick={() => step('print', print)}>
        Imprimir
      </Button>
      <Button
        icon={FileDown}
        busy={busy === 'pdf'}
        disabled={busy !== ''}
        onClick={() => step('pdf', () => savePaper(kind, id))}
      >
        PDF
      </Button>
    </>
  )
}

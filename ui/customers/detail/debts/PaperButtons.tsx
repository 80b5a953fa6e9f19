import { Button } from '../../../shell/kit/buttons/Button'
import { notify } from '../../../shell/kit/notices/notify'
import { useRun } from '../../../shell/use-run'
import type { Paper } from './papers'

/** Papers are made one at a time, whatever they are for. */
export function usePapers() {
  const { busy, run } = useRun()
  const make = (paper: Paper) =>
    run(
      paper.id,
      async () => {
        const done = await paper.make()
        if (done) notify(done)
      },
      paper.failure,
    )
  /** The id of the one that is being made. */
  return { making: busy, make }
}

export type Papers = ReturnType<typeof usePapers>

export const PaperButtons = ({
  of: papers,
  by: { making, make },
  disabled,
}: {
  of: readonly Paper[]
  by: Papers
  disabled?: boolean
}) =>
  papers.map(paper => (
    <Button key={paper.id} busy={making === paper.id} disabled={disabled || !!making} onClick={() => make(paper)}>
      {paper.label}
    </Button>
  ))

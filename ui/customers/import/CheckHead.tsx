import { Head } from '../../shell/kit/figures/Head'
import { counted } from './counts'
import type { ChosenSheet } from './use-sheets'

export type CheckedSheet = Pick<ChosenSheet, 'state' | 'processed' | 'total' | 'valid' | 'invalid'>

/** What a file comes to in a word, and how far its import is. */
export function CheckHead({ step, sheet, ready }: { step: string; sheet: CheckedSheet; ready: string }) {
  const { state, processed, total, valid, invalid } = sheet
  return (
    <Head
      level={1}
      above={step}
      title={invalid > 0 ? `${counted(invalid)} linha(s) para revisar` : ready}
      below={`${counted(valid)} registros reconhecidos`}
    >
      {state === 'running' && (
        <span className="decided" role="status">
          <small>
            Importando {counted(processed)} de {counted(total)}
          </small>
          <progress aria-label="Progresso da importação" value={processed} max={Math.max(1, total)} />
        </span>
      )}
    </Head>
  )
}

import { Button } from '../../shell/kit/buttons/Button'
import type { ChosenSheet, Sheets } from './use-sheets'

type Line = { sheets: Sheets; sheet: ChosenSheet; line: number; isOut?: boolean }

/** Leaves a line of a sheet out, or takes back one that is out. */
export const LineButton = ({ sheets, sheet, line, isOut = false }: Line) => (
  <Button
    look="ghost"
    disabled={sheets.running || sheets.finished}
    aria-label={`${isOut ? 'Incluir' : 'Deixar de fora'} a linha ${line}`}
    onClick={() => sheets.leaveOut(sheet, line, !isOut)}
  >
    {isOut ? 'Incluir' : 'Deixar de fora'}
  </Button>
)

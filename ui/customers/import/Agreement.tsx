import { CircleCheck, TriangleAlert } from 'lucide-react'
import { Icon } from '../../shell/kit/buttons/Icon'
import { counted } from './counts'
import type { Sheets } from './use-sheets'

/** Each row of the files must be somebody. */
export function Agreement({ of: { chosen, invalid } }: { of: Sheets }) {
  const strange = chosen.reduce((sum, sheet) => sum + ('unreadColumns' in sheet ? sheet.unreadColumns.length : 0), 0)
  const found = chosen.reduce((sum, { total }) => sum + total, 0)
  return (
    <div className="agree">
      <p>
        <small>Linhas encontradas</small>
        <b>{counted(found)}</b>
      </p>
      <p>
        <small>Registros reconhecidos</small>
        <b>{counted(found - invalid)}</b>
      </p>
      {invalid > 0 ? (
        <p className="loss">
          <Icon of={TriangleAlert} />
          {counted(invalid)} linha(s) para revisar
        </p>
      ) : strange > 0 ? (
        <p className="loss">
          <Icon of={TriangleAlert} />
          {counted(strange)} coluna(s) não reconhecida(s)
        </p>
      ) : (
        <p className="gain">
          <Icon of={CircleCheck} />
          Todas as linhas reconhecidas
        </p>
      )}
    </div>
  )
}

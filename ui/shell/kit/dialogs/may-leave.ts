import { confirmAction } from './confirm-action'

/**
 * Whether a form may close. Escape and a press beside it come in passing: what was written is not given up for them.
 * `where` says in which form, such as "neste cliente".
 */
export const mayLeave = async (written: boolean, where = ''): Promise<boolean> =>
  !written || confirmAction(`Fechar sem salvar? O que foi escrito ${where && `${where} `}será perdido.`)

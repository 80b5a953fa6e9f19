import { notify } from '../../../shell/kit/notices/notify'

/** Puts the groups that are ticked together in one report. */
export async function openGeneralReport(): Promise<void> {
  notify('Não foi possível montar o relatório geral.', 'error')
}

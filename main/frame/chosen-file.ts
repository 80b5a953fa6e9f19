import { failureCode } from './failure'
import { replaceWhole } from './whole-file'

/** What an older file of that name says when another program holds it. */
const refusals = {
  document: 'Não foi possível gravar o documento. Se ele estiver aberto em outro programa, feche-o e tente novamente.',
  sheet: 'Não foi possível gravar a planilha. Se ela estiver aberta em outro programa, feche-a e exporte novamente.',
}

/** Writes a file where somebody wanted it. An older one stays until the new one is whole. */
export async function replaceChosen<Result>(
  kind: keyof typeof refusals,
  path: string,
  write: (unfinished: string) => Promise<Result>,
): Promise<Result> {
  try {
    return await replaceWhole(path, write)
  } catch (error) {
    if (['EBUSY', 'EACCES', 'EPERM'].includes(failureCode(error))) throw new Error(refusals[kind])
    throw error
  }
}

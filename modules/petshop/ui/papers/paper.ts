import { rendererApi } from '../../../../ui/shell/client'

const kinds = {
  contract: 'PDF do contrato gerado.',
  prescription: 'PDF da receita gerado.',
  notification: 'PDF da comunicação gerado.',
  tutor: 'PDF da ficha gerado.',
  pet: 'PDF da ficha gerado.',
} as const

export type Paper = keyof typeof kinds

/** Paper speaks for itself. Without a printer there is a file in its place. */
export async function printPaper(kind: Paper, id: number): Promise<string | undefined> {
  const { filePath, printerName } = await rendererApi.invoke(`petshop:${kind}:print`, { id })
  return filePath ? `Sem impressora: documento salvo como ${printerName}.` : undefined
}

/** Says that the file is there; nothing when nobody chose a place for it. */
export async function savePaper(kind: Paper, id: number): Promise<string | undefined> {
  const saved = await rendererApi.invoke(`petshop:${kind}:pdf`, { id })
  return 'filePath' in saved ? kinds[kind] : undefined
}

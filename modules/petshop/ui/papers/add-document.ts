import { rendererApi } from '../../../../ui/shell/client'

/** Lets somebody choose a file for the folder of a tutor; answers what there is to tell, if one was chosen. */
export async function addDocument(customerId?: number): Promise<string | undefined> {
  const added = await rendererApi.invoke('petshop:document:choose', {
    category: 'other',
    title: 'Documento Pet Shop',
    customerId,
  })
  return added.canceled ? undefined : 'Documento adicionado ao prontuário protegido.'
}

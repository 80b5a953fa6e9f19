import { join } from 'node:path'
import { type InvoicePhotoPage, mostPhotoPages } from '../../../common/purchasing/form'
import { tenantAssetDirectory } from '../../database/companies/active-account'
import { type TenantRequestContext, tenantContextChanged } from '../../frame/tenant-context'

/** The company and login under which a photo was chosen: nobody else reads or registers it. */
export type ChosenPage = InvoicePhotoPage & { chosenFor: TenantRequestContext }

/** Chosen since the program started, by their ids. */
const pages = new Map<string, ChosenPage>()

export const keepPage = (page: ChosenPage): unknown => pages.set(page.id, page)

export const forgetPhotoPages = (): void => pages.clear()

export function forgetPageFile(file: string): void {
  for (const page of pages.values()) if (page.file === file) pages.delete(page.id)
}

export const ownPages = (): ChosenPage[] =>
  [...pages.values()].filter(({ chosenFor }) => !tenantContextChanged(chosenFor))

/** The pages of one invoice, in the order in which they were put. */
export function selectedPages(ids: unknown): ChosenPage[] {
  const wanted: unknown[] = Array.isArray(ids) ? ids : []
  if (!wanted.length || wanted.length > mostPhotoPages || new Set(wanted).size < wanted.length)
    throw new Error('Selecione de 1 a 30 páginas diferentes da mesma nota.')
  return wanted.map(id => {
    const page = pages.get(String(id))
    if (!page || tenantContextChanged(page.chosenFor))
      throw new Error('A leitura expirou ou pertence a outra empresa. Selecione as fotos novamente.')
    return page
  })
}

export const photoFolder = (): string => tenantAssetDirectory('invoice-photos')

/** The names that copies are given. What another computer or an older file says instead could lead anywhere. */
export const isPageFile = (file: unknown): file is string => /^[\da-f-]+\.png$/i.test(String(file))

export const pagePath = (file: string): string => join(photoFolder(), file)

import { byRight, onHost, type Ruled } from '../access/guards'
import type { Handler } from '../frame/registration'

/** The catalog is the Host's, and for those who may edit products. The label begins the sentence: "As categorias". */
export const catalogEdit = <H extends Handler>(label: string, handler: H, right = 'products'): Ruled<H> =>
  byRight(right, onHost(label, handler), 'Seu funcionário não tem permissão para alterar este cadastro.')

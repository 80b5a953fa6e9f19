import { byRight, onHost } from '../access/guards'

type Handler = (payload: never) => unknown

/** The catalog is the Host's, and for those who may edit products. The label begins the sentence: "As categorias". */
export const catalogEdit = <H extends Handler>(label: string, handler: H, right = 'products'): H =>
  byRight(right, onHost(label, handler), 'Seu funcionário não tem permissão para alterar este cadastro.')

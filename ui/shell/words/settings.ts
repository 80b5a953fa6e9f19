/** Other words by which people look for a settings area; searched together with the area's own texts. */
export const settingsSearchIndex: Record<string, string> = {
  modules: 'modelo frente loja moda mesas cozinha recursos',
  company: 'cnpj cpf cep telefone contato localização endereço fuso imposto',
  branding: 'cores marca logo tema fonte visual densidade contraste',
  payments: 'pix qr chave mercado pago pagbank stone tef pinpad dinheiro cartão crédito débito taxas',
  operation:
    'estoque negativo alertas avisos som notificações sincronização host offline conexão recuperação modo caixa bloqueio cozinha',
  credit: 'fiado carnê juros atraso parcela prazo convênio lembrete',
  data: 'limpeza excluir período histórico',
  system: 'backup segurança restaurar cache atualizações versão suporte tutoriais',
}

type Draft = Record<string, unknown>

/**
 * Brings a form up to date under the hands of the person who edits it. What was changed stays, and so does the value
 * that it was changed from: saving then still notices that another window was faster.
 */
export function rebaseDraft<Values extends Draft>(
  edited: Values,
  loaded: Values,
  fresh: Values,
): { draft: Values; baseline: Values } {
  const changed = Object.keys(edited).filter(key => String(edited[key] ?? '') !== String(loaded[key] ?? ''))
  const pick = (from: Draft) => Object.fromEntries(changed.map(key => [key, from[key]]))
  return { draft: { ...fresh, ...pick(edited) }, baseline: { ...fresh, ...pick(loaded) } }
}

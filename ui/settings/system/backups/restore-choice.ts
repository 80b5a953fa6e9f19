/**
 * Lists what can be restored from a copy and works out the next choice after a press. The screen
 * shows `label` and `description`, while `value` is what toggling compares and what is sent with
 * the restore.
 */
type Option = { value: string; label: string; description: string }

export const wholeCopy: Option = {
  value: 'full',
  label: 'Restauração completa',
  description: 'Substitui todo o banco pela cópia escolhida',
}

/** The parts of a copy that can come back by themselves. */
export const restoreOptions: readonly Option[] = [
  {
    value: 'barcodes',
    label: 'Somente códigos de barras vazios',
    description: 'Recupera códigos de produtos da mesma empresa, preservando vendas, estoque e preços',
  },
  { value: 'customers', label: 'Clientes', description: 'Cadastros, pets e serviços vinculados' },
  { value: 'products', label: 'Produtos e estoque', description: 'Produtos, categorias, lotes e variações' },
  { value: 'sales', label: 'Vendas', description: 'Vendas, itens, pagamentos e devoluções' },
  { value: 'finance', label: 'Financeiro', description: 'Contas, fiado, caixa e consumo interno' },
  {
    value: 'suppliers',
    label: 'Fornecedores e notas',
    description: 'Compras, fornecedores e XMLs importados',
  },
  { value: 'restaurant', label: 'Mesas e comandas', description: 'Mesas, pedidos e produção' },
  { value: 'fiscal', label: 'Fiscal', description: 'Documentos fiscais e fila de emissão' },
]

const goesAlone = (value: string) => value === 'full' || value === 'barcodes'

export function toggleRestoreChoice(chosen: readonly string[], value: string): string[] {
  // Pressing one of these again leaves it chosen, so it can't be cleared by its own press.
  if (goesAlone(value)) return [value]
  if (chosen.includes(value)) return chosen.filter(other => other !== value)
  // A part pushes out 'full' and 'barcodes' but joins other parts: ['full'] and 'sales' give
  // ['sales'], then 'finance' gives ['sales', 'finance'].
  return [...chosen.filter(other => !goesAlone(other)), value]
}

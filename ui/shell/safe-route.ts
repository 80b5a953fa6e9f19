const resumableRoutes = new Set([
  '/',
  '/pdv',
  '/produtos',
  '/clientes',
  '/fiados',
  '/vendas',
  '/relatorios',
  '/financeiro',
  '/caixa',
  '/fiscal',
  '/equipamentos',
  '/configuracoes',
  '/tutoriais',
  '/fornecedores',
  '/reposicao',
  '/devolucoes',
  '/usuarios',
  '/autopecas',
  '/petshop',
])

/** The path of a button that the assistant offers, when it stays inside the program's own screens. */
export function safeRoutePath(path: unknown): string | undefined {
  if (typeof path !== 'string' || path.length > 2500 || !/^\/(?!\/)[^\\\r\n#]*$/.test(path)) return undefined
  return resumableRoutes.has(path.split('?')[0]!) ? path : undefined
}

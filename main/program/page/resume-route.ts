/**
 * Lets a stored route through only when it equals one of these; anything else, null included,
 * leads to '/'.
 */
const resumeRoutes = new Set([
  '/',
  '/pdv',
  '/vendas',
  '/produtos',
  '/categorias',
  '/clientes',
  '/fornecedores',
  '/vendedores',
  '/caixa',
  '/financeiro',
  '/fiscal',
  '/usuarios',
  '/relatorios',
  '/tutoriais',
  '/configuracoes',
])

export const safeResumeRoute = (route: unknown): string => (resumeRoutes.has(String(route)) ? String(route) : '/')

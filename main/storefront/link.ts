import { textOf } from '../../common/fields'

const longest = 60

/** Pages of the cloud's own, and the shops in which it shows what a store can look like. */
const reserved = new Set([
  ...['admin', 'api', 'app', 'assets', 'atualizarbanco', 'cliente', 'cron', 'demo', 'demodelivery', 'demoloja'],
  ...['downloads', 'empresa', 'garcom', 'install', 'login', 'motoboy', 'robots', 'sitemap', 'suporte', 'uploads'],
  ...['webhooks', 'www', 'quorvoonline'],
])

/** The last part of a store's address: "Loja da Maria!" is found under "loja-da-maria". */
export function validateStorefrontSlug(typed: unknown): string {
  const slug = textOf(typed)
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, longest)
  if (slug.length < 3) throw new Error('O link precisa ter pelo menos 3 caracteres.')
  if (reserved.has(slug)) throw new Error('Este endereço é reservado pelo sistema. Escolha outro link.')
  return slug
}

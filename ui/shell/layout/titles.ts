/*
 * Turns the path, the menu rows, the branding and the line of business into the words that name a
 * page, the shop and the till. The functions are pure and lean only on two fixed tables. When
 * nothing matches or a field is empty, each one ends in a fixed text, so callers need no fallback
 * of their own.
 */
import type { Branding } from '../appearance/branding'
import type { MenuRow } from './menu/menu'
import type { Vertical } from './vertical'

/** Screens to which others lead where the menu lacks them. */
const beyondMenu: Partial<Record<string, string>> = {
  '/produtos': 'Produtos',
  '/devolucoes': 'Devoluções',
  '/impressao': 'Equipamentos',
}

/**
 * An exact menu route wins; otherwise only the first path segment counts. '/produtos/12' without a
 * menu row becomes '/produtos' and so 'Produtos'.
 */
export function pageTitle(path: string, menu: readonly MenuRow[]): string {
  const row = menu.find(({ route }) => route === path)
  return row?.label ?? beyondMenu[`/${path.split('/')[1]}`] ?? 'QuorvoOnline'
}

export const shopName = ({ pdvName, tradeName }: Branding): string => pdvName || tradeName || 'QuorvoOnline'

/** Which shop and which till this is. */
export function registerName({ companyCode, registerCode }: Branding): string {
  // Each half falls back by itself: company code 7 without a register code gives 'LOJA #7 • CAIXA
  // LOCAL'.
  return `${companyCode ? `LOJA #${companyCode}` : 'LOJA PRINCIPAL'} • ${registerCode || 'CAIXA LOCAL'}`
}

const subtitles: Record<string, string> = {
  '/': 'Resumo do negócio e decisões rápidas.',
  '/pdv': 'Venda rápida com operação protegida.',
  '/pdv-autopecas': 'Busca por carro, moto, modelo, ano, peça, OEM e aplicação.',
  '/autopecas': 'Catálogo FIPE, aplicações, estoque, compras e relatórios Autopeças.',
  '/pdv-petshop': 'Venda de produtos e serviços com vínculo obrigatório ao pet correto.',
  '/petshop': 'Tutores, pets, agenda, planos, prontuário e comunicação Pet Shop.',
  '/comandas': 'Mesas abertas, comandas, cozinha e cobrança integrada ao caixa.',
  '/vendas': 'Histórico, documentos e detalhes das vendas.',
  '/devolucoes': 'Vasilhames, devoluções, perdas e quarentena com rastreabilidade.',
  '/orcamentos': 'Propostas, negociação, PDF e acompanhamento comercial.',
  '/produtos': 'Catálogo, estoque, preços e dados fiscais.',
  '/fiscal': 'NFC-e modelo 65, histórico fiscal e diagnóstico nacional.',
  '/catalogo-whatsapp': 'Catálogo público, pedidos e WhatsApp automático gerenciados pelo Cloud.',
  '/configuracoes': 'Empresa, pagamentos, identidade e sistema.',
}

export function pageSubtitle(path: string, { restaurant }: Vertical): string {
  // Must come before the table, which has its own text for '/pdv'.
  if (path === '/pdv' && restaurant) return 'Caixa, cozinha, consumo no local e viagem em um só fluxo.'
  // The whole path must match, so '/vendas/3' gets the general sentence.
  return (Object.hasOwn(subtitles, path) && subtitles[path]) || 'Controle profissional da sua operação.'
}

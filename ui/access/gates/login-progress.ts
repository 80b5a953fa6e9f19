/** How far the company's data have come, as the main process tells it while somebody enters. */
export type LoginSync = {
  source?: string
  status?: string
  message?: string
  progress?: { stage?: string; current?: number; total?: number; percent?: number | null } | null
}

const productStages = new Set([
  'products_download',
  'products_upload',
  'host_catalog_finalize',
  'product_images_upload',
])

const counted = (value: number) => value.toLocaleString('pt-BR')

/** The bar and the two lines around it. The last steps are short of the end: the company opens when they are done. */
export function loginProgress({ progress }: LoginSync): { bar: number; detail: string; footer: string } {
  const stage = String(progress?.stage ?? '')
  const current = Math.max(0, Number(progress?.current) || 0)
  const total = Math.max(0, Number(progress?.total) || 0)
  const given = progress?.percent
  const share = typeof given === 'number' && Number.isFinite(given) ? given : total > 0 ? (current / total) * 100 : 0
  const percent = Math.min(100, Math.max(0, Math.round(share)))
  const products = productStages.has(stage)
  const checking = products && total > 0 && current >= total

  let bar = percent
  if (stage === 'master_data') bar = Math.min(20, Math.round(percent * 0.2))
  else if (stage === 'host_catalog_reset' || stage === 'host_catalog_stage')
    bar = Math.min(10, Math.round(percent * 0.1))
  else if (stage === 'host_catalog_finalize') bar = 98
  else if (products) bar = checking ? 96 : Math.min(95, Math.round(20 + percent * 0.76))

  const done = `${bar}% concluído`
  if (total === 0)
    return {
      bar,
      detail: 'Recebendo configurações, funcionários, clientes, fornecedores e produtos.',
      footer: 'Preparando download seguro...',
    }
  if (stage === 'master_data') return { bar, detail: 'Configurações principais recebidas do Host', footer: done }
  if (checking)
    return {
      bar,
      detail: `${counted(total)} produtos processados • conferindo a sincronização`,
      footer: `Produtos ${stage === 'products_download' ? 'recebidos' : 'enviados'} • validação final em andamento`,
    }
  if (products) return { bar, detail: `${counted(current)} de ${counted(total)} produtos processados`, footer: done }
  return { bar, detail: 'Preparando a cópia exata do catálogo do Host', footer: done }
}

/*
 * Turns the latest progress report of an import into a sentence, a percentage, a bar and running
 * counts.
 */
import type { ProductImportProgress } from '../../../main/catalog/import/commit/commit'
import { Head } from '../../shell/kit/figures/Head'

const count = (value: number | undefined) => (value ?? 0).toLocaleString('pt-BR')

/**
 * Only phases with a fixed sentence stand here; another one falls back to the count of processed
 * rows.
 */
const phases: Partial<Record<ProductImportProgress['phase'], string>> = {
  reading: 'Lendo e preparando a planilha…',
  finishing: 'Finalizando catálogo e estoque…',
}

/** How far a running import is. */
export function ImportProgress({ progress }: { progress: ProductImportProgress }) {
  const { phase, processed, total, photos } = progress
  // Kept within 0 and 100, so a report of 130 shows as 100%. The bar has its own floor of 2: at 0%
  // the text says 0 but a sliver is already visible.
  const percent = Math.max(0, Math.min(100, progress.percent))
  // The photo sentence needs the photo counts as well as the phase; without them the row count is
  // shown.
  const words =
    phase === 'photos' && photos
      ? `Buscando fotos: ${count(photos.checked)} de ${count(photos.total)} códigos • ${count(photos.updated)} fotos adicionadas`
      : (phases[phase] ?? `Importando ${count(processed)} de ${count(total)}`)
  return (
    <section role="status">
      <Head above="IMPORTAÇÃO EM SEGUNDO PLANO" title={words}>
        <b>{percent}%</b>
      </Head>
      <progress aria-label="Progresso da importação" value={Math.max(2, percent)} max={100} />
      <small className="quiet">
        {count(progress.created)} criados • {count(progress.updated)} atualizados • {count(progress.unchanged)} sem
        alteração • {count(progress.skipped)} ignorados. O processamento acontece em lotes para não congelar o PDV.
        Mantenha o aplicativo aberto até concluir. Para usar o PDV enquanto isso, feche esta janela: a importação
        continua.
      </small>
    </section>
  )
}

/*
 * Shows the outcome of an import: a heading that tells cancelled, refused and finished apart, the
 * totals, the photos that were added, and foldable lists of the rows that need a look. All of it
 * is read from the one result object, and nothing here changes it. The photo section appears only
 * when codes were up for lookup, and each list only when it has lines.
 */
import type { ProductImportResult } from '../../../main/catalog/import/commit/commit'
import { Figure } from '../../shell/kit/figures/Figure'
import { Head } from '../../shell/kit/figures/Head'
import { ProductPhoto } from '../products/ProductPhoto'

/** What became of the chosen rows. */
export function ImportResult({ result }: { result: ProductImportResult }) {
  const { images, errors, warnings, warningCount } = result
  // Being skipped is not enough to count as refused, for rows can be skipped without an error.
  // With 10 rows, 10 skipped and no errors the heading is still the one for a finished import;
  // with one error it says that nothing was imported. A cancelled import is told first, whatever
  // this says.
  const refused = errors.length > 0 && result.skipped === result.total
  return (
    <>
      <Head
        above={result.cancelled ? 'IMPORTAÇÃO CANCELADA' : 'IMPORTAÇÃO CONCLUÍDA'}
        title={
          result.cancelled
            ? `Parou em ${result.processed} de ${result.total} linha(s). O que já entrou fica no catálogo.`
            : refused
              ? 'Nenhum produto foi importado'
              : 'Catálogo atualizado com segurança'
        }
        below={`${result.created} criado(s), ${result.updated} atualizado(s), ${result.restored} restaurado(s), ${result.unchanged} já estavam iguais e ${result.skipped} ignorado(s).`}
      />
      <div className="figures">
        <Figure
          name="categorias criadas"
          hint={result.categoriesReused > 0 && `${result.categoriesReused} reaproveitada(s)`}
        >
          {result.categoriesCreated}
        </Figure>
        <Figure name="variações criadas">{result.variantsCreated}</Figure>
        <Figure name="variações atualizadas">{result.variantsUpdated}</Figure>
        <Figure name="linhas processadas">{result.processed}</Figure>
      </div>
      {images.total > 0 && (
        <section>
          <Head
            title={`${images.updated} foto(s) adicionada(s) automaticamente`}
            below={`${images.checked} de ${images.total} códigos consultados. Fotos já cadastradas ou informadas na planilha foram preservadas.${
              images.warning ? ` ${images.warning} A importação dos produtos foi concluída.` : ''
            }`}
          />
          {images.examples.length > 0 && (
            <div className="tabs">
              {images.examples.map(({ id, name, image_path }) => (
                <figure key={id} className="two">
                  <ProductPhoto product={{ image_path }} alt={name} />
                  <figcaption>{name}</figcaption>
                </figure>
              ))}
            </div>
          )}
        </section>
      )}
      <Folded open title={`Ver ${errors.length} linha(s) realmente ignorada(s)`} lines={errors} />
      <Folded
        open
        title={`${result.pricelessCount} produto(s) sem preço: informe-o antes de vender`}
        lines={result.priceless}
      />
      <Folded
        open
        title={`${result.mergedCount} linha(s) repetida(s) que viraram um só produto`}
        lines={result.merged}
      />
      <Folded title={`Ver ${warningCount} ajuste(s) fiscal(is) deixado(s) para revisão`} lines={warnings} />
    </>
  )
}

/**
 * A titled list that can be opened and closed. Lines may be of any type: texts are shown as they
 * are, anything else as JSON, because React can't render a plain object.
 */
function Folded({ title, lines, open = false }: { title: string; lines: readonly unknown[]; open?: boolean }) {
  // Lets the callers pass their lists without checking them first. What decides is the list
  // itself, not the count written in the title.
  if (!lines.length) return null
  return (
    <details open={open}>
      <summary>{title}</summary>
      <ul>
        {lines.map((line, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: two rows may have the same fault; the list never changes.
          <li key={at}>{typeof line === 'string' ? line : JSON.stringify(line)}</li>
        ))}
      </ul>
    </details>
  )
}

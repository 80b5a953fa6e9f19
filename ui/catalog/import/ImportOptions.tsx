/*
 * Shows the rules of an import as checkboxes, selects and one text field. It holds no state: every
 * value comes from options, and each change goes up through onOptions as an object with just the
 * changed key. The new value appears only when the parent passes it back down. While busy is set
 * each control is locked, so the rules can't be changed from here.
 */
import { Check } from '../../shell/kit/choices/Check'
import { Field } from '../../shell/kit/fields/Field'
import { Head } from '../../shell/kit/figures/Head'
import type { Options } from './ProductImportWizard'

/**
 * The position in this list is the value that gets stored, since the select uses the index as its
 * option value. Choosing the fourth entry gives "3", the same digit its label begins with.
 * Reordering, inserting or removing an entry shifts the codes that follow it and parts them from
 * their labels.
 */
const origins = [
  '0 • Nacional',
  '1 • Estrangeira — importação direta',
  '2 • Estrangeira — mercado interno',
  '3 • Nacional — conteúdo importado 40% a 70%',
  '4 • Nacional — processo produtivo básico',
  '5 • Nacional — conteúdo importado até 40%',
  '6 • Estrangeira — sem similar nacional',
  '7 • Estrangeira mercado interno — sem similar',
  '8 • Nacional — conteúdo importado acima de 70%',
]

/** By which rules the chosen rows enter. */
export function ImportOptions({
  options,
  onOptions,
  busy,
}: {
  options: Options
  /**
   * Receives only what changed, so the caller has to merge it into the present options; replacing
   * them with it would lose the other rules.
   */
  onOptions(change: Partial<Options>): void
  busy: boolean
}) {
  // Builds the checkbox for one yes-or-no rule. The name both reads the present value and becomes
  // the key of the change, so ticking matchByName sends { matchByName: true }. The union of names
  // keeps out options that are not booleans, such as duplicates or defaultNcm.
  const choice = (
    name: 'lookupMissingImages' | 'createCategories' | 'matchByName' | 'allowFiscalFallback',
    label: string,
    hint: string,
  ) => (
    <Check checked={options[name]} disabled={busy} onChange={on => onOptions({ [name]: on })}>
      <span className="two">
        {label}
        <small className="quiet">{hint}</small>
      </span>
    </Check>
  )
  // The default NCM drops whatever is not a digit before it is cut to eight, so a pasted
  // "6109.10.00" becomes "61091000"; cutting first would lose the last two digits. A shorter entry
  // is passed on as it is, for the field must accept a number that is still being typed. The cast
  // on duplicates holds only as long as the options of that select stay within the type, as update
  // and skip do.
  return (
    <section>
      <Head
        title="Como deseja importar?"
        below="A foto informada na planilha atualiza a imagem do produto. Sem uma nova foto válida, a imagem atual é preservada. Confira as miniaturas antes de importar."
      />
      {choice(
        'lookupMissingImages',
        'Buscar automaticamente fotos disponíveis pelo código de barras',
        'Completa produtos sem foto, conforme a disponibilidade das bases e os limites da consulta. Não altera nome, preço ou estoque.',
      )}
      {choice(
        'createCategories',
        'Criar categorias que não existem',
        'Família, grupo ou categoria da planilha entram automaticamente e na ordem.',
      )}
      {choice(
        'matchByName',
        'Reconhecer também por nome e categoria',
        'Código de barras, SKU ou nome identificam o mesmo produto. Se a categoria mudar, o cadastro único também será atualizado.',
      )}
      {choice(
        'allowFiscalFallback',
        'Importar mesmo com fiscal incompleto',
        'NCM, CEST, CFOP, CSOSN/CST ou origem inválidos viram avisos para corrigir depois; não bloqueiam os demais produtos.',
      )}
      <div className="fields">
        <Field
          label="Quando o produto já existir"
          full
          hint="Valores preenchidos, inclusive estoque, completam ou corrigem o cadastro; células vazias preservam o que já existe."
        >
          <select
            className="input"
            disabled={busy}
            value={options.duplicates}
            onChange={event => onOptions({ duplicates: event.target.value as Options['duplicates'] })}
          >
            <option value="update">Atualizar e completar o cadastro existente</option>
            <option value="skip">Manter o cadastro atual</option>
          </select>
        </Field>
        <Head above="PADRÕES EDITÁVEIS DESTA IMPORTAÇÃO" title="Aplicar quando o produto novo não trouxer o dado" />
        <Field label="NCM padrão (opcional)" hint="Deixe vazio para revisar depois.">
          <input
            className="input"
            inputMode="numeric"
            placeholder="8 dígitos"
            disabled={busy}
            value={options.defaultNcm}
            onChange={event => onOptions({ defaultNcm: event.target.value.replace(/\D/g, '').slice(0, 8) })}
          />
        </Field>
        <Field label="Origem padrão">
          <select
            className="input"
            disabled={busy}
            value={options.defaultOrigin}
            onChange={event => onOptions({ defaultOrigin: event.target.value })}
          >
            {origins.map((label, code) => (
              <option key={label} value={code}>
                {label}
              </option>
            ))}
          </select>
        </Field>
      </div>
      <p className="remark">
        <b>Reimportação segura e sem duplicação</b> Produtos existentes são reconhecidos por barras, SKU ou nome. Todos
        os campos preenchidos na planilha atualizam nome, preço, estoque, categoria, fiscal, foto e variações; células
        vazias preservam o cadastro atual.
      </p>
    </section>
  )
}

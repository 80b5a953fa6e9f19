/*
 * Explains in three steps how labels from a scale are used and, in a folded part, offers the
 * settings for older labels. The fields are tied to the settings by their names, and nothing is
 * held in state here. Only the choice of the label's content depends on more: the text of its
 * first option follows the answer to 'scale:label-contents'.
 */
import type { ScaleLabelMode } from '../../../common/selling/scale-label'
import { SelectField, TextField } from '../../settings/form/fields'
import { Head } from '../../shell/kit/figures/Head'
import { Tag } from '../../shell/kit/figures/Tag'
import { useRequest } from '../../shell/request'
import { Fold } from '../Fold'
import { NumberField } from '../NumberField'

/** A scale that prints the package's weight or price into the code on its label. */
export const LabelScale = () => (
  <>
    <section>
      <Head
        title="Leitura automática multimarca"
        below="O PDV reconhece os formatos EAN-13 mais usados, etiquetas por preço ou peso e perfis aprendidos em cada produto."
      >
        <Tag type="success">ATIVO</Tag>
      </Head>
      <ol className="bill">
        <li>
          <span>
            1. No produto, escolha <b>Por peso</b>.
          </span>
        </li>
        <li>
          2. Informe o PLU ou bipe uma etiqueta de exemplo. O primeiro exemplo ensina as etiquetas de toda a loja.
        </li>
        <li>3. No caixa, cada etiqueta entra separada e baixa o peso exato.</li>
      </ol>
    </section>
    <div className="sections">
      <Fold title="Configuração avançada para etiquetas antigas">
        <div className="fields">
          <TextField
            name="scale_prefix"
            label="Prefixo"
            inputMode="numeric"
            otherwise="2"
            clean={typed => typed.replace(/\D/g, '')}
          />
          <NumberField name="scale_barcode_length" label="Tamanho do código" />
          <NumberField name="scale_product_digits" label="Dígitos do produto" most={12} />
          <NumberField name="scale_value_digits" label="Dígitos do peso/valor" most={12} />
          <NumberField name="scale_decimals" label="Casas decimais" most={4} />
          <LabelContent />
        </div>
      </Fold>
    </div>
  </>
)

/**
 * The Record type demands a text for each mode, so a new ScaleLabelMode does not compile until it
 * has one here.
 */
const contents: Record<ScaleLabelMode, string> = { weight: 'Peso em kg', price: 'Preço total' }

/** What the samples have taught, until somebody decides for the whole shop. */
function LabelContent() {
  // Empty while there is no answer, so the first option reads "Automático" until then.
  const { data: taught = [] } = useRequest('scale:label-contents')
  // What matters is whether exactly one mode was learned. With ['price'] the first option reads
  // "Preço total"; with none, or with two, it reads "Automático". Its value is 'weight' in each
  // case, which is why the fixed choice of weight has a value of its own, 'only_weight'.
  const [learned, other] = taught
  return (
    <SelectField
      name="scale_value_type"
      label="Conteúdo da etiqueta"
      hint="Vale para produtos em “Detectar automaticamente”."
      options={[
        ['weight', learned && !other ? contents[learned] : 'Automático'],
        ['only_weight', 'Sempre peso em kg'],
        ['price', 'Sempre preço total'],
      ]}
    />
  )
}

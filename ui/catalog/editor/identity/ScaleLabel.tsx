/*
 * Reads a sample label from a scale and stores in the product how such labels are to be
 * understood. The sample and the printed values are local state; read sends them with the
 * product's own data to the main process, which answers with one or more readings. A confirmed
 * reading is applied at once, otherwise the user picks one, and both ways end in apply, which
 * writes the format through edit. Each answer carries a signature of the inputs it was given for
 * and is shown only while they are unchanged.
 */
import { type KeyboardEvent, useEffect, useRef, useState } from 'react'
import { numberOf, textOf } from '../../../../common/fields'
import { currency } from '../../../../common/money'
import type { ScaleLabelFormat, ScaleLabelPreview } from '../../../../common/selling/scale-label'
import { digitsOf } from '../../../../common/text'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { Button } from '../../../shell/kit/buttons/Button'
import { Field } from '../../../shell/kit/fields/Field'
import { Head } from '../../../shell/kit/figures/Head'
import { Notice } from '../../../shell/kit/notices/Notice'
import { SelectField, TextField } from '../../../shell/kit/record/fields'
import { formatQuantity3 } from '../../../shell/words/formats'
import { useEditor } from '../editor'
import type { EditedProduct } from '../product'

/**
 * The successful half of the answer. A failed match is kept as an error text instead, so code that
 * has a preview can use its figures without checking again.
 */
type ReadPreview = Extract<ScaleLabelPreview, { matched: true }>

/** The product as a read label teaches it. A code that somebody typed is the product's. */
export const withScaleFormat = (product: EditedProduct, format: ScaleLabelFormat): EditedProduct => ({
  ...product,
  scale_code: digitsOf(product.scale_code) || digitsOf(format.suggestedScaleCode),
  product_type: 'weight',
  unit: 'KG',
  scale_label_value_type: format.mode ?? (textOf(product.scale_label_value_type) || 'auto'),
  scale_label_profile: JSON.stringify(format.profile ?? {}),
})

/** By which the shop's scale knows the product. */
const ScaleCode = () => (
  <TextField
    name="scale_code"
    label="PLU / código do produto"
    hint="Ex.: a etiqueta mostra 0103. Zeros à esquerda são aceitos."
    placeholder="0103"
    clean={typed => digitsOf(typed).slice(0, 14)}
  />
)

/** Teaches the till to read the labels of this product's scale, from one of them. */
export function ScaleLabel() {
  const { product, edit } = useEditor()
  const [sample, setSample] = useState('')
  const [printedTotal, setTotal] = useState('')
  const [printedWeight, setWeight] = useState('')
  const [reading, setReading] = useState(false)
  const [answer, setAnswer] = useState<{ preview?: ReadPreview; error?: string; of: string }>()
  // A blank type counts as 'auto' in the request and in the signature alike. Choosing another type
  // in the select also empties the learned profile, so a label has to be read again to fill it.
  const valueType = textOf(product.scale_label_value_type) || 'auto'
  // Holds all the inputs that the reading depends on. If the price goes from 20 to 25 after a
  // reading, the signatures differ and the preview disappears; set back to 20, it shows again,
  // because the answer itself is still kept. An input added to the request belongs here too.
  const signature = JSON.stringify([sample, printedTotal, printedWeight, product.price, product.scale_code, valueType])
  const latest = useRef(signature)
  // Lets read compare, after its wait, the inputs of its own render with those now on screen.
  latest.current = signature
  useEffect(
    () => () => {
      // No signature is ever empty, as each is a JSON array. An answer that arrives after the
      // component has gone therefore matches nothing and cannot change the product.
      latest.current = ''
    },
    [],
  )
  // What was read holds for what was asked.
  const { preview, error } = answer?.of === signature ? answer : {}
  const below = useRef<HTMLDetailsElement>(null)
  // The answer stands under the fields, where the window may end.
  useEffect(() => {
    // Runs when a new answer is set, not with each key. 'nearest' leaves the page still if the
    // details element is already in view.
    if (answer) below.current?.scrollIntoView({ block: 'nearest' })
  }, [answer])

  function apply(format: ScaleLabelFormat, alternatives: ScaleLabelFormat[]) {
    // Meanwhile somebody may have gone on with the other fields.
    edit(product => withScaleFormat(product, format))
    // Teaching changes fields that are part of the signature: with no scale code stored and '103'
    // suggested, the code becomes '103'. The answer is therefore signed with the values as they
    // will be after the edit. Signed with the old ones, it would vanish on the next render. The
    // order of the entries has to match that of `signature`.
    const taught = withScaleFormat(product, format)
    const of = JSON.stringify([
      ...[sample, printedTotal, printedWeight, taught.price, taught.scale_code, taught.scale_label_value_type],
    ])
    // The alternatives are kept beside the chosen format, so the buttons stay and the user can
    // still switch to another reading.
    setAnswer({ preview: { ...format, alternatives, requiresConfirmation: false, confirmed: true }, of })
  }

  async function read() {
    const barcode = sample.trim()
    // A blank sample is answered here without a call. The error is signed as well, so it goes away
    // as soon as something is typed.
    if (!barcode) return setAnswer({ error: 'Leia ou digite uma etiqueta completa.', of: signature })
    setReading(true)
    try {
      // The printed total and weight go along as the typed text, comma included, while the
      // product's price is turned into a number first.
      const preview = await rendererApi.invoke('scale:preview-barcode', {
        barcode,
        printedTotal,
        printedWeight,
        preferredType: valueType,
        product: {
          name: textOf(product.name) || 'Produto por peso',
          price: numberOf(product.price),
          barcode: textOf(product.barcode),
          scale_code: textOf(product.scale_code),
          scale_label_value_type: valueType,
        },
      })
      // Drops the answer if an input changed during the call. It also ensures that apply, which
      // works from this render's product, sees the same price, code and type as the screen.
      if (latest.current === signature) {
        // Three outcomes: no match shows a message, a confirmed reading is taught without asking,
        // and any other waits for the user's choice and leaves the product alone.
        if (!preview.matched) setAnswer({ error: preview.message || 'Formato não identificado.', of: signature })
        else if (preview.confirmed) apply(preview, preview.alternatives)
        else setAnswer({ preview, of: signature })
      }
    } catch (failure) {
      // Needs no check against `latest`: signed with the old inputs, an outdated error is simply
      // not shown.
      setAnswer({ error: errorMessage(failure, 'Não foi possível ler a etiqueta.'), of: signature })
    }
    setReading(false)
  }

  function readOnEnter(event: KeyboardEvent) {
    if (event.key !== 'Enter') return
    // Enter in an input would otherwise submit the surrounding form. With a reader that sends
    // Enter after the code, the label is read straight away.
    event.preventDefault()
    read()
  }

  // A function that returns the elements, called directly and not used as a component. A component
  // defined in here would be a new type with each render, and React would rebuild the input and
  // lose the focus after each key.
  const evidence = (label: string, placeholder: string, hint: string, value: string, set: (text: string) => void) => (
    <Field label={label} hint={hint}>
      <input
        className="input"
        inputMode="decimal"
        placeholder={placeholder}
        value={value}
        onChange={event => set(event.target.value)}
        onKeyDown={readOnEnter}
      />
    </Field>
  )
  // Empty without a valid preview. The choice appears from two readings up, since a single one
  // leaves nothing to choose.
  const choices = preview?.alternatives ?? []
  return (
    <section>
      <div className="fields">
        <Head
          title="Etiqueta da balança • configuração rápida"
          below="Funciona com EAN-13 de preço/peso, códigos fixos e GS1/Code 128 enviados pelo leitor."
        />
        <ScaleCode />
        <SelectField
          name="scale_label_value_type"
          label="O campo variável representa"
          usual="auto"
          options={[
            ['auto', 'Detectar automaticamente'],
            ['price', 'Preço total da embalagem'],
            ['weight', 'Peso líquido da embalagem'],
          ]}
          onValue={scale_label_value_type => edit({ scale_label_value_type, scale_label_profile: '' })}
        />
        <Field
          label="Leia uma etiqueta de exemplo"
          full
          hint="Bipe o código completo e confira o total e o peso. Se necessário, informe os valores impressos abaixo e leia novamente."
        >
          <span className="input">
            <input
              data-codes
              autoComplete="off"
              placeholder="Bipe aqui o código completo"
              value={sample}
              onChange={event => setSample(event.target.value)}
              onKeyDown={readOnEnter}
            />
            <Button look="ghost" busy={reading && 'Lendo...'} onClick={read}>
              Ler etiqueta
            </Button>
          </span>
        </Field>
        {evidence(
          'Total impresso (R$)',
          'Ex.: 14,88',
          'Opcional. Ex.: 14,88 para confirmar o formato.',
          printedTotal,
          setTotal,
        )}
        {evidence(
          'Peso impresso (kg)',
          'Ex.: 0,616',
          'Opcional. Ex.: 0,616. Use o preço por kg da etiqueta no cadastro.',
          printedWeight,
          setWeight,
        )}
      </div>
      {choices.length > 1 && (
        <fieldset aria-label="Formato da etiqueta">
          <Head
            title={preview?.confirmed ? 'Formato confirmado' : 'Qual resultado confere com a etiqueta?'}
            below="O mesmo código pode representar preço ou peso. Escolha o resultado impresso para ensinar este produto."
          />
          <div className="scale-readings">
            {choices.map(format => {
              // The mode tells the readings apart, here and as the key of each button. Before
              // confirmation none is marked as pressed, even though the preview already shows the
              // figures of one.
              const chosen = preview?.confirmed && preview.mode === format.mode
              return (
                <Button key={format.mode} aria-pressed={chosen} onClick={() => apply(format, choices)}>
                  <span className="two">
                    {format.mode === 'price' ? 'CÓDIGO COM PREÇO TOTAL' : 'CÓDIGO COM PESO'}
                    <small>
                      {currency(format.embeddedTotal)} • {formatQuantity3(format.quantity)} kg •{' '}
                      {currency(product.price)}
                      /kg
                    </small>
                    <small>{chosen ? 'Formato selecionado' : 'Usar este formato'}</small>
                  </span>
                </Button>
              )
            })}
          </div>
        </fieldset>
      )}
      <Notice type="error">{error}</Notice>
      {preview && (
        <Notice type="success">
          <b>
            {preview.requiresConfirmation
              ? 'Prévia · confirme o formato acima'
              : `Etiqueta de ${textOf(product.name) || 'Produto por peso'}`}
          </b>
          <br />
          {currency(product.price)}/kg • PLU {preview.suggestedScaleCode || textOf(product.scale_code) || '—'} • total{' '}
          {currency(preview.embeddedTotal)} • baixa {formatQuantity3(preview.quantity)} kg
        </Notice>
      )}
      <details ref={below}>
        <summary>Ver perfil aprendido</summary>
        <p className="quiet">
          {textOf(product.scale_label_profile) || 'O perfil aparecerá depois de ler uma etiqueta.'}
        </p>
      </details>
    </section>
  )
}

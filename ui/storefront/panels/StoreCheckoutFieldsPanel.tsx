/*
 * Lets a store decide whether the coupon field is shown and which questions its checkout asks. The
 * form record is read first, and until then a reduced panel stands in its place. After that the
 * list under `fields` is edited as a whole: adding, moving and removing each hand `change` a
 * function that builds a new array, while the inputs of one question edit just the entry that
 * `Within` points them at. Questions are told apart by their `key`, which also decides which of
 * them count as fresh.
 */
import { ArrowDown, ArrowUp, Plus, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { type Fields, isSet, textOf } from '../../../common/fields'
import { Button } from '../../shell/kit/buttons/Button'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { Head } from '../../shell/kit/figures/Head'
import { RecordField, SelectField, TextField } from '../../shell/kit/record/fields'
import { useRecord } from '../../shell/kit/record/record'
import { customFieldTypeLabels } from '../../shell/words/orders/storefront'
import { CommerceFormPanel } from './forms/CommerceFormPanel'
import { Entry } from './forms/Entry'
import { FlagField, filled } from './forms/fields'
import { ReducedPanel } from './forms/ReducedPanel'
import { useCommerceForm } from './forms/use-commerce-form'
import { useEntries, Within } from './forms/Within'

/**
 * From this count on the add button is disabled; a longer list that was already stored is still
 * shown whole. The heading of the list spells the same number out in its text, so the two must
 * change together.
 */
const mostQuestions = 20
/**
 * Pairs of stored type and label, used both as the choices of the select and for the summary line
 * of each question.
 */
const answerTypes = Object.entries(customFieldTypeLabels)
/**
 * A type without a label is shown as its own text, so a question with an unfamiliar type still
 * says something in its summary.
 */
const typeText = (type: unknown): string => answerTypes.find(([known]) => known === type)?.[1] ?? textOf(type)

/**
 * A function rather than a constant, because each question needs a key and an `options` array of
 * its own. A UUID without its dashes has 32 hexadecimal digits, of which 24 are kept; with the 6
 * characters of `campo_` the key is 30 long.
 */
const newQuestion = () => ({
  key: `campo_${crypto.randomUUID().replaceAll('-', '').slice(0, 24)}`,
  ...{ label: '', hint: '', type: 'text', options: [], required: false, active: true },
})

/** What the store asks of a customer before an order is sent. */
export function StoreCheckoutFieldsPanel() {
  const form = useCommerceForm(
    'checkout-settings',
    'Checkout atualizado. Pedidos antigos mantêm as respostas originais.',
  )
  // `Questions` must not mount before the record is read. It notes the keys it finds just once, on
  // its first render, and with a list still empty at that point every stored question would later
  // pass for a new one.
  if (!form.isRead)
    return (
      <ReducedPanel form={form} title="Personalize o checkout" waiting="Carregando…">
        Tentar novamente
      </ReducedPanel>
    )
  return (
    <CommerceFormPanel
      form={form}
      above="UMA COMPRA FÁCIL DE CONCLUIR"
      title="Checkout da sua empresa"
      below="Escolha o que pedir ao cliente. As respostas ficam junto do pedido; os campos obrigatórios são conferidos antes do envio."
      saveLabel="Salvar checkout"
    >
      <section>
        <Head
          title="Cupom no carrinho"
          below="Os cupons e suas regras continuam em “Promoções e cupom”. Esta opção controla a exibição do campo; não cria descontos nem altera cupons existentes."
        />
        <FlagField name="couponVisible" title="Mostrar o campo “Tem um cupom?” na sacola e no checkout" />
      </section>
      <Questions />
    </CommerceFormPanel>
  )
}

/**
 * Keys, not positions, tie an entry to its question, so what React holds for an entry moves along
 * when the order changes. The position serves as a key only where a question has none.
 */
function Questions() {
  const { entries, change } = useEntries('fields')
  // The keys present at the first render. The set is never updated, so a question added afterwards
  // stays fresh for as long as this component is mounted, even once it has been saved.
  const [known] = useState(() => new Set(entries.map(({ key }) => key)))
  // Both values are read from the untouched `fields`, so no temporary is needed. With [A, B, C]
  // and `swap(2, 1)`, the first `with` gives [A, B, B] and the second [A, C, B]. `with` throws on
  // an index past the end, which is why the arrows are disabled at the first and the last
  // question.
  const swap = (at: number, to: number) => change(fields => fields.with(at, fields[to]!).with(to, fields[at]!))
  return (
    <section>
      <Head
        title="Campos personalizados"
        below="Até 20 campos. Use apenas dados necessários para atender o pedido. Evite pedir senhas ou dados de cartão."
      />
      <ol>
        {entries.map((question, at) => (
          <Entry
            key={textOf(question.key) || at}
            fresh={!known.has(question.key)}
            title={`${at + 1}. ${textOf(question.label) || 'Novo campo'}`}
            holds={questionText(question)}
            tools={
              <>
                <IconButton
                  icon={ArrowUp}
                  label={`Subir campo ${at + 1}`}
                  disabled={at === 0}
                  onClick={() => swap(at, at - 1)}
                />
                <IconButton
                  icon={ArrowDown}
                  label={`Descer campo ${at + 1}`}
                  disabled={at === entries.length - 1}
                  onClick={() => swap(at, at + 1)}
                />
                <IconButton
                  icon={Trash2}
                  label={`Remover campo ${at + 1}`}
                  onClick={() => change(fields => fields.toSpliced(at, 1))}
                />
              </>
            }
          >
            <Within field="fields" at={at}>
              <Question />
            </Within>
          </Entry>
        ))}
      </ol>
      <Button
        icon={Plus}
        disabled={entries.length >= mostQuestions}
        onClick={() => change(fields => [...fields, newQuestion()])}
      >
        Adicionar campo
      </Button>
    </section>
  )
}

/**
 * Parts that don't apply become `false` and are filtered out before joining. A required question
 * that is switched off therefore reads as type label, `obrigatório` and `fora do checkout`; an
 * optional active one shows the type label alone.
 */
const questionText = ({ type, required, active }: Fields): string =>
  [typeText(type), isSet(required) && 'obrigatório', !isSet(active) && 'fora do checkout'].filter(Boolean).join(' • ')

/**
 * The options box exists only for the type `select`, and hiding it does not clear the options. Its
 * text is split at each line break without dropping blank lines: after "Sim" and Enter the list is
 * ["Sim", ""], which joins back to the same text. Were blanks removed here, the new line would
 * vanish as soon as it was typed.
 */
function Question() {
  const { record, edit } = useRecord()
  return (
    <>
      <div className="fields">
        <TextField
          name="label"
          label="Pergunta para o cliente"
          {...filled}
          maxLength={100}
          placeholder="Ex.: Embalar para presente?"
        />
        <SelectField name="type" label="Tipo de resposta" options={answerTypes} usual="text" />
        <TextField
          name="hint"
          label="Orientação (opcional)"
          maxLength={200}
          placeholder="Ajude o cliente a responder"
        />
        {record.type === 'select' && (
          <RecordField name="options" label="Opções — uma por linha" full>
            <textarea
              className="input"
              name="options"
              rows={4}
              required
              value={Array.isArray(record.options) ? record.options.map(textOf).join('\n') : ''}
              onChange={event => edit({ options: event.target.value.split('\n') })}
            />
          </RecordField>
        )}
      </div>
      <FlagField name="active" title="Mostrar no checkout" />
      <FlagField name="required" title="Resposta obrigatória" />
    </>
  )
}

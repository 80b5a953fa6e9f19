import { useState } from 'react'
import { Button } from '../../shell/kit/buttons/Button'
import { PopupPanel } from '../../shell/kit/choices/PopupPanel'
import { Field } from '../../shell/kit/fields/Field'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { Head } from '../../shell/kit/figures/Head'
import { notify } from '../../shell/kit/notices/notify'
import { categoriesId } from './lines/tools'
import { withUnitCost } from './model/counted'
import { asNewProduct, questionOf } from './model/destination'
import { applyInvoicePackageDecision, packageQuestion } from './model/packages'
import { withForAll } from './model/review'
import type { Decisions } from './sections'
import type { Reviewing } from './use-review'

/** How far the decisions are, and what can be said for all lines at once. */
export function ReviewHead({ reviewing, decisions }: { reviewing: Reviewing; decisions: Decisions }) {
  const { review, changeAll } = reviewing
  const { open, total } = decisions
  const known = review.lines.filter(({ goods }) => goods).length
  const packages = open.filter(packageQuestion).length
  const similar = open.filter(line => questionOf(line, false) === 'similar').length
  const decideAll = (decision: 'convert' | 'keep') =>
    changeAll(line => (line.enabled && packageQuestion(line) ? applyInvoicePackageDecision(line, decision) : line))
  return (
    <>
      <Head
        level={1}
        title={
          open.length
            ? `Falta${open.length > 1 ? 'm' : ''} ${open.length} decis${open.length > 1 ? 'ões' : 'ão'}`
            : 'Pronto para importar'
        }
        below={`Dos ${review.lines.length} itens da nota, ${known === 1 ? '1 foi reconhecido' : `${known} foram reconhecidos`}. Nada muda no estoque antes do lançamento.`}
      >
        <span className="tools">
          <ForAll reviewing={reviewing} />
          {total > 0 && (
            <span className="decided">
              <small>
                {total - open.length} de {total} decididas
              </small>
              <progress aria-label="Decisões" value={total - open.length} max={total} />
            </span>
          )}
        </span>
      </Head>
      <div className="tools">
        {packages > 1 && (
          <>
            <Button look="ghost" onClick={() => decideAll('convert')}>
              Fracionar todas
            </Button>
            <Button look="ghost" onClick={() => decideAll('keep')}>
              Manter todas fechadas
            </Button>
          </>
        )}
        {similar > 1 && (
          <Button
            look="ghost"
            onClick={() => changeAll(line => (questionOf(line, false) === 'similar' ? asNewProduct(line) : line))}
          >
            Criar os {similar} como novos
          </Button>
        )}
      </div>
    </>
  )
}

/** Category, cost and margin of all lines. */
function ForAll({ reviewing: { review, changeAll } }: { reviewing: Reviewing }) {
  const [open, setOpen] = useState(false)
  const [category, setCategory] = useState('')
  const [costAdjustment, setAdjustment] = useState(0)
  const [margin, setMargin] = useState(50)
  return (
    <PopupPanel
      label="Custos e preços em massa"
      name="Para todos os itens"
      open={open}
      onOpen={setOpen}
      className="for-all"
    >
      <Field label="Categoria para todos">
        <input
          className="input"
          list={categoriesId}
          autoComplete="off"
          placeholder="Manter as de cada item"
          value={category}
          onChange={event => setCategory(event.target.value)}
        />
      </Field>
      <Field label="Ajustar custo interno (%)" hint="Digite 50 para aumentar 50%">
        <NumberInput
          ariaLabel="Ajustar custo interno (%)"
          decimals={2}
          min={-99.99}
          max={1000}
          value={costAdjustment}
          onValueChange={setAdjustment}
        />
      </Field>
      <Field label="Margem para preço de venda (%)">
        <NumberInput
          ariaLabel="Margem para preço de venda (%)"
          decimals={2}
          max={5000}
          value={margin}
          onValueChange={setMargin}
        />
      </Field>
      <Button
        onClick={() => {
          changeAll(line => withForAll(line, { category, costAdjustment, margin }))
          notify(`Custos e preços aplicados a ${review.lines.length} itens.`)
          setOpen(false)
        }}
      >
        Aplicar custos e preços
      </Button>
      <Button
        look="ghost"
        onClick={() => {
          setAdjustment(0)
          changeAll(line => withUnitCost(line, null))
        }}
      >
        Restaurar custos do XML
      </Button>
    </PopupPanel>
  )
}

/*
 * Sets the terms for sales on account: the due days, installments and interest proposed at the
 * checkout, the reminder, and the separate rule for late installments. Each control reads and
 * writes its own setting in the shared form, and no interest is worked out here. The late-interest
 * fields stay visible while that rule is switched off, so its rate and period can be prepared
 * beforehand.
 */
import { allowedFor } from '../../../common/settings/table'
import { Head } from '../../shell/kit/figures/Head'
import { NumberSetting, SelectSetting } from '../form/fields'
import { Remark } from '../form/Remark'
import { ScreenLink } from '../form/ScreenLink'

/**
 * Turns each allowed count into a pair, so '3' is stored as '3' and reads '3x'. Without `as const`
 * the pair would widen to a plain array, which SelectSetting does not accept as an option.
 */
const installments = allowedFor('credit_default_installments').map(count => [count, `${count}x`] as const)

/** What the checkout proposes when somebody buys on account, and what being late costs. */
export function CreditTerms() {
  // None of the selects passes `usually`, so an empty setting shows its default from the settings
  // table. On and off are stored as the texts '1' and '0'. The link at the end renders nothing
  // when the menu has no '/fiados' route.
  return (
    <section className="settings">
      <div className="wide">
        <Head
          title="Fiado / convênio"
          below="Defina os valores sugeridos no checkout. Cada venda ainda pode ser personalizada."
        />
      </div>
      <NumberSetting name="credit_default_due_days" title="Prazo padrão em dias" />
      <SelectSetting name="credit_default_installments" title="Parcelas padrão" options={installments} />
      <NumberSetting name="credit_default_interest_percent" title="Juros padrão (%)" />
      <SelectSetting
        name="credit_interest_mode"
        title="Aplicação dos juros"
        options={[
          ['monthly', 'Percentual por mês / parcela'],
          ['total', 'Uma vez sobre o total'],
        ]}
      />
      <NumberSetting name="credit_reminder_days" title="Avisar quantos dias antes" />
      <Remark title="Juros somente quando você configurar.">
        Use 0% para vender sem juros. A regra abaixo aumenta o saldo das parcelas em atraso, separadamente dos juros
        combinados na venda.
      </Remark>
      <SelectSetting
        name="credit_late_interest_enabled"
        title="Juros automáticos por atraso"
        options={[
          ['0', 'Desativados'],
          ['1', 'Ativados'],
        ]}
      />
      <NumberSetting name="credit_late_interest_rate" title="Taxa por período (%)" />
      <SelectSetting
        name="credit_late_interest_mode"
        title="Período"
        options={[
          ['daily', 'Por dia de atraso'],
          ['monthly', 'Por ciclo de 30 dias iniciado'],
        ]}
      />
      <NumberSetting name="credit_late_interest_grace_days" title="Dias de carência" />
      <SelectSetting
        wide
        name="credit_late_interest_apply_existing"
        title="Parcelas já vencidas"
        options={[
          ['0', 'Contar a partir da ativação'],
          ['1', 'Incluir o atraso acumulado'],
        ]}
      />
      <Remark>
        Juros simples sobre o saldo pendente, sem repetir períodos já cobrados. Alterar ou desativar a regra preserva os
        juros já lançados. Na impressão, escolha sempre uma ou duas vias com assinatura.
      </Remark>
      <Remark title="Venda protegida por PIN.">
        Toda venda fiada exige PIN de administrador ou gerente, cliente e WhatsApp. O sistema registra quem autorizou.
      </Remark>
      <ScreenLink to="/fiados">Abrir central de fiados</ScreenLink>
    </section>
  )
}

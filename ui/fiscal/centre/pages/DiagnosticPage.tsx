import { Remark } from '../../../settings/form/Remark'
import { MoneyInput } from '../../../shell/kit/fields/MoneyInput'
import { NumberInput } from '../../../shell/kit/fields/NumberInput'
import { useCentre } from '../centre'
import { digits, FieldLine, type Options, SelectInput, TextInput } from '../form/fields'
import type { FiscalTestProduct } from '../homologation/product'
import { TestResult } from '../homologation/TestResult'
import { testOrigins, testPayments, testSources, testUnits } from './options'

type TextName = {
  [Name in keyof FiscalTestProduct]: FiscalTestProduct[Name] extends string ? Name : never
}[keyof FiscalTestProduct]
type RateName = Exclude<keyof FiscalTestProduct, TextName>

export function DiagnosticPage() {
  const { product, set, result } = useCentre().test

  const text = (name: TextName, label: string, most?: number, full?: boolean) => (
    <FieldLine label={label} full={full}>
      <TextInput value={product[name]} {...(most ? digits(most) : {})} onText={typed => set({ [name]: typed })} />
    </FieldLine>
  )
  const select = (name: TextName, label: string, options: Options) => (
    <FieldLine label={label}>
      <SelectInput value={product[name]} options={options} onValue={value => set({ [name]: value })} />
    </FieldLine>
  )
  const rate = (name: RateName, label: string) => (
    <FieldLine label={label}>
      <NumberInput
        ariaLabel={label}
        value={product[name]}
        max={100}
        decimals={4}
        onValueChange={value => set({ [name]: value })}
      />
    </FieldLine>
  )

  return (
    <>
      {result && <TestResult result={result} />}
      <Remark title="Produto usado somente na nota de homologação">
        Prioridade: dados deste teste; depois padrões da aba Tributação. Em homologação, o sistema completa o item de
        teste com valores fiscais seguros quando necessário.
      </Remark>
      <div className="fields">
        <FieldLine full label="Documento de teste" hint="Consumidor final, com ou sem CPF">
          <SelectInput value="65" options={[['65', 'NFC-e • modelo 65']]} onValue={() => {}} />
        </FieldLine>
        {text('description', 'Descrição', undefined, true)}
        {text('ncm', 'NCM (8 dígitos)', 8)}
        {text('cest', 'CEST (opcional)', 7)}
        {text('cfop', 'CFOP (4 dígitos)', 4)}
        {text('taxCode', 'CSOSN/CST', 3)}
        {select('origin', 'Origem', testOrigins)}
        {select('unit', 'Unidade', testUnits)}
        <FieldLine label="Quantidade">
          <NumberInput
            ariaLabel="Quantidade"
            value={product.quantity}
            min={0.001}
            onValueChange={quantity => set({ quantity })}
          />
        </FieldLine>
        <FieldLine label="Valor unitário">
          <MoneyInput
            ariaLabel="Valor unitário"
            value={product.unitPrice}
            min={0.01}
            onValueChange={unitPrice => unitPrice !== null && set({ unitPrice })}
          />
        </FieldLine>
        <FieldLine label="Forma de pagamento">
          <SelectInput
            value={product.paymentCode}
            options={testPayments}
            onValue={(paymentCode, paymentName) => set({ paymentCode, paymentName })}
          />
        </FieldLine>
        {select('merchandiseSource', 'Origem da mercadoria', testSources)}
        {text('ibsCbsCst', 'CST IBS/CBS', 3)}
        {text('ibsCbsClass', 'cClassTrib', 6)}
        {rate('ibsUfRate', 'IBS estadual (%)')}
        {rate('ibsMunRate', 'IBS municipal (%)')}
        {rate('cbsRate', 'CBS (%)')}
      </div>
      <Remark title="Teste fiscal completo:">
        venda interna de mercadoria de terceiros, CFOP 5102, CST IBS/CBS 000, cClassTrib 000001, IBS estadual 0,1%, IBS
        municipal 0% e CBS 0,9%.
      </Remark>
    </>
  )
}

/*
 * Draws the page of tax defaults on top of the centre's shared form. The fields are tied to the
 * configuration by their `name`, while `restore` writes a whole set of keys through `set`. The
 * regime in `config.crt` decides which of two ICMS code fields is shown. Nothing is stored from
 * here: after `restore` the user is told to save. The values given as `usually` repeat the ones
 * `restore` writes, so both places have to change together.
 */
import { textOf } from '../../../../common/fields'
import { Remark } from '../../../settings/form/Remark'
import { Button } from '../../../shell/kit/buttons/Button'
import { Head } from '../../../shell/kit/figures/Head'
import { notify } from '../../../shell/kit/notices/notify'
import { useCentre } from '../centre'
import { digits, RateField, SelectField, SwitchField, TextField } from '../form/fields'
import { origins, units } from './options'

export function TaxPage() {
  const { config, set } = useCentre().form
  // The comparison is with the text '3', the code listed as "Regime normal" in `regimes`. Any
  // other value, including an unset one or the number 3, shows the CSOSN field instead of the CST
  // one.
  const taxedNormally = config.crt === '3'

  // Treats two groups differently. The four CFOPs are overwritten whatever was typed, while CSOSN,
  // CST, origin and unit are filled only when empty: a CSOSN of '500' stays '500', an empty one
  // becomes '102'.
  function restore() {
    // CSOSN and CST are both filled whatever the regime, so neither field is found empty when the
    // regime changes later. `defaultCfop` is emptied and has no field on this page. An origin of
    // '0' counts as filled, since a non-empty text is truthy.
    set({
      defaultCfop: '',
      defaultCfopSameStateOwn: '5101',
      defaultCfopSameStateThirdParty: '5102',
      defaultCfopOtherStateOwn: '6101',
      defaultCfopOtherStateThirdParty: '6102',
      defaultCsosn: textOf(config.defaultCsosn) || '102',
      defaultCst: textOf(config.defaultCst) || '00',
      defaultOrigin: textOf(config.defaultOrigin) || '0',
      defaultUnit: textOf(config.defaultUnit) || 'UN',
    })
    // The message spells out the four CFOPs again, so it must follow any change to the values set
    // above.
    notify('Padrões fiscais aplicados: revenda 5102/6102 e fabricação própria 5101/6101. Salve a configuração fiscal.')
  }

  // The keys "cst" and "csosn" matter because both branches put a `TextField` at the same place.
  // Without them React would keep one instance when the regime changes and carry its inner state
  // from one code to the other.
  return (
    <>
      <div className="fields">
        <TextField name="defaultNcm" label="NCM padrão" {...digits(8)} placeholder="Ex.: 61091000" />
        <TextField name="defaultCest" label="CEST padrão" {...digits(7)} placeholder="Somente quando aplicável" />
        {taxedNormally ? (
          <TextField key="cst" name="defaultCst" label="CST ICMS padrão" {...digits(2)} usually="00" />
        ) : (
          <TextField key="csosn" name="defaultCsosn" label="CSOSN padrão" {...digits(3)} usually="102" />
        )}
        <SelectField name="defaultUnit" label="Unidade padrão" options={units} usually="UN" />
        <SelectField name="defaultOrigin" label="Origem ICMS" options={origins} usually="0" />
        <RateField name="defaultTaxRate" label="Alíquota ICMS %" decimals={2} />
      </div>
      <section>
        <Head
          title="CFOP automático protegido"
          below="Revenda usa 5102 na mesma UF e 6102 em outra UF. Fabricação própria usa 5101 e 6101. Esses valores são aplicados mesmo quando o cadastro antigo estiver vazio."
        >
          <Button onClick={restore}>Restaurar padrões</Button>
        </Head>
        <div className="fields">
          <TextField
            name="defaultCfopSameStateOwn"
            label="CFOP interno — fabricação própria"
            {...digits(4)}
            usually="5101"
          />
          <TextField
            name="defaultCfopSameStateThirdParty"
            label="CFOP interno — revenda"
            {...digits(4)}
            usually="5102"
          />
        </div>
        <div className="fields">
          <TextField
            name="defaultCfopOtherStateOwn"
            label="CFOP interestadual — fabricação"
            {...digits(4)}
            usually="6101"
          />
          <TextField
            name="defaultCfopOtherStateThirdParty"
            label="CFOP interestadual — revenda"
            {...digits(4)}
            usually="6102"
          />
        </div>
      </section>
      <div className="settings">
        <SwitchField
          name="ibsCbsEnabled"
          title="Informar IBS/CBS por item"
          hint="Evita a rejeição 1115 quando o documento exigir os novos grupos tributários."
        />
      </div>
      <div className="fields">
        <TextField name="defaultIbsCbsCst" label="CST IBS/CBS padrão" {...digits(3)} usually="000" />
        <TextField name="defaultIbsCbsClass" label="cClassTrib padrão" {...digits(6)} usually="000001" />
        <RateField name="defaultIbsUfRate" label="IBS estadual (%)" usually={0.1} />
        <RateField name="defaultIbsMunRate" label="IBS municipal (%)" />
        <RateField name="defaultCbsRate" label="CBS (%)" usually={0.9} />
      </div>
      <Remark title="Padrão de homologação configurado:">
        CST 000, cClassTrib 000001, IBS estadual 0,1%, IBS municipal 0% e CBS 0,9%. Produtos com tratamento especial
        devem receber seus próprios códigos e alíquotas no cadastro.
      </Remark>
      <Remark>
        Os dados do produto têm prioridade. Campos vazios usam os padrões desta tela. Códigos podem ser colados com
        pontos; são salvos somente os dígitos. CFOP automático: 5101/5102 na mesma UF e 6101/6102 para outra UF,
        conforme fabricação própria ou revenda.
      </Remark>
    </>
  )
}

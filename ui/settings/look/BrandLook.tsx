/*
 * Edits how the company appears on its registers: logo, names, colours, interface style, watermark
 * and contacts. Almost everything is read from and written to the shared settings draft, so it
 * shows here before it is saved. The logo takes another path: a dialog has the main process store
 * it at once, and the result is then adopted into the form. Colours and watermark are previewed
 * from the draft, laid over the branding the shell already knows.
 */
import { ImagePlus, Store, Trash2 } from 'lucide-react'
import { useMemo, useState } from 'react'
import { type TenantColors, tenantColorFields } from '../../../common/company/tenant-colors'
import { rangeOf } from '../../../common/settings/table'
import { AppearanceStudio } from '../../shell/appearance/AppearanceStudio'
import { BrandWatermark } from '../../shell/appearance/BrandWatermark'
import type { Branding } from '../../shell/appearance/branding'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { Setting } from '../../shell/kit/choices/Setting'
import { Head } from '../../shell/kit/figures/Head'
import { useShell } from '../../shell/layout/shell'
import { isSettingsPanelActive } from '../../shell/settings/SettingsSectionFrame'
import type { SettingValues } from '../form/draft'
import { SelectSetting, SwitchSetting, TextField } from '../form/fields'
import { type SettingsForm, useForm } from '../form/form'
import { Remark } from '../form/Remark'
import { type LogoAction, LogoDialog } from './LogoDialog'
import { useColorPreview } from './use-color-preview'

/**
 * Upper case comes first because the pattern keeps only capitals, digits, dot, underscore and
 * hyphen. Each run of other characters becomes one hyphen, accented letters included: 'caixa  01'
 * gives 'CAIXA-01' and 'balcão 2' gives 'BALC-O-2'. The cut to 40 characters comes last, when the
 * replacing can no longer change the length.
 */
const registerCode = (typed: string) =>
  typed
    .toLocaleUpperCase('pt-BR')
    .replace(/[^A-Z0-9._-]+/g, '-')
    .slice(0, 40)

/**
 * What the form adopts after a logo change. These keys are already stored by then, so they must
 * not count as unsaved edits; a listed key that the answer lacks is adopted as empty.
 */
const logoKeys = ['tenant_logo_path', 'tenant_logo_url', 'tenant_logo_last_sync_at'] as const
/**
 * The slider takes its limits from the settings table, so they are not repeated here.
 */
const watermark = rangeOf('pdv_watermark_opacity')

/** The shop's sign and look, on every register. */
export function BrandLook() {
  const form = useForm()
  const { branding } = useShell('branding')
  // Null means that no dialog is open. Any other value mounts the dialog with that action and
  // disables both logo buttons, so a second action cannot start beside the first.
  const [logoAction, setLogoAction] = useState<LogoAction | null>(null)
  // Already filled up with fallbacks, so the studio and the preview get a value for every colour
  // field, even for keys that were never stored.
  const colors = useColors(form)
  const changed = tenantColorFields.some(({ key }) => form.isChanged(key))
  // Without a changed colour the preview gets null and the page wears the confirmed branding.
  // After a save the draft equals the baseline again, so changed turns false and the preview ends
  // by itself.
  useColorPreview(isSettingsPanelActive() && changed ? colors : null, branding)

  // Serves only as an example in the placeholder of the till's name; it is not written into the
  // draft.
  const company = form.text('company_name', 'Minha Empresa')
  // One text feeds both the slider and the percentage in its title, so the two agree while it is
  // dragged. The '10' stands in where nothing is stored and must match the one used by the
  // watermark sample.
  const opacity = form.text('pdv_watermark_opacity', '10')
  // Fields whose value may come from elsewhere are given it as otherwise: an empty brand name
  // shows the company's name, an empty WhatsApp the company's phone. The company code is read-only
  // and has no way back into the draft.
  return (
    <>
      <section>
        <Head title="Logo e redes sociais" below="Envie a logo oficial e mantenha os contatos públicos da empresa." />
        <div className="brand-logo-line">
          {branding.logoUrl ? <img src={branding.logoUrl} alt="Prévia da logo" /> : <Icon of={Store} />}
          <p className="two">
            <small className="quiet">IDENTIDADE NO CAIXA</small>
            <b>{tillName(form)}</b>
            <small className="quiet">
              PNG, JPG ou WEBP de até 5 MB sincronizam com o Cloud e aparecem no PDV, aplicativo e painel
              administrativo.
            </small>
          </p>
          <Button icon={Trash2} disabled={!branding.logoUrl || !!logoAction} onClick={() => setLogoAction('remove')}>
            Remover logo
          </Button>
          <Button
            icon={ImagePlus}
            busy={logoAction === 'choose' && 'Abrindo...'}
            disabled={!!logoAction}
            onClick={() => setLogoAction('choose')}
          >
            Escolher logo
          </Button>
        </div>
        <div className="fields">
          <TextField
            name="tenant_trade_name"
            label="Nome da marca"
            otherwise={form.text('company_name')}
            placeholder="Ex.: Mercado Central"
          />
          <TextField
            name="pdv_display_name"
            label="Nome exibido no PDV"
            hint="Exemplo: Mercado Central - Quorvo"
            placeholder={`${company} - Quorvo`}
          />
          <TextField
            name="cash_register_code"
            label="Código deste caixa"
            hint="Identifica cada computador da mesma loja nos relatórios e cupons."
            otherwise={branding.registerCode}
            placeholder="Ex.: CX-01"
            clean={registerCode}
          />
          <label className="field">
            Código da empresa
            <input
              className="input"
              readOnly
              value={form.text('company_code', branding.companyCode)}
              placeholder="Sincronizar para receber"
            />
            <small>Gerado automaticamente pelo Cloud.</small>
          </label>
        </div>
      </section>

      <AppearanceStudio values={colors} setValues={change => form.set(change(colors) as SettingValues)} />

      <section className="settings">
        <div className="wide">
          <Head
            title="Estilo completo da interface"
            below="Ajuste a aparência para o seu balcão sem perder legibilidade."
          />
        </div>
        <SelectSetting
          name="pdv_theme_mode"
          title="Estilo do painel"
          options={[
            ['soft', 'Suave e moderno'],
            ['clean', 'Claro e minimalista'],
            ['contrast', 'Alto contraste'],
          ]}
        />
        <SelectSetting
          name="pdv_interface_density"
          title="Espaçamento"
          options={[
            ['comfortable', 'Confortável'],
            ['compact', 'Compacto'],
          ]}
        />
        <SelectSetting
          name="pdv_corner_style"
          title="Formato dos cantos"
          options={[
            ['rounded', 'Bem arredondado'],
            ['soft', 'Suave'],
            ['square', 'Mais reto'],
          ]}
        />
        <SelectSetting
          name="pdv_logo_scale"
          title="Tamanho da logo"
          options={[
            ['small', 'Pequena'],
            ['medium', 'Média'],
            ['large', 'Grande'],
          ]}
        />
        <SwitchSetting
          name="pdv_show_watermark"
          title="Logo transparente centralizada"
          hint="Mostra a marca como marca-d'água discreta dentro do frente de caixa."
        />
        <SwitchSetting
          name="pdv_show_socials"
          title="Mostrar contatos junto da marca"
          hint="Exibe WhatsApp e até duas redes sociais de forma discreta."
        />
        <Setting
          wide
          title={`Transparência da marca-d’água (${opacity}%)`}
          changed={form.isChanged('pdv_watermark_opacity')}
        >
          <input
            type="range"
            name="pdv_watermark_opacity"
            min={watermark.least}
            max={watermark.most}
            value={opacity}
            onChange={event => form.set({ pdv_watermark_opacity: event.target.value })}
          />
        </Setting>
        <Watermark form={form} branding={branding} />
      </section>

      <section>
        <div className="fields">
          <TextField
            name="social_whatsapp"
            label="WhatsApp"
            inputMode="tel"
            otherwise={form.text('company_phone')}
            placeholder="(11) 99999-9999"
          />
          <TextField name="social_instagram" label="Instagram" placeholder="@sualoja" />
          <TextField name="social_facebook" label="Facebook" placeholder="facebook.com/sualoja" />
          <TextField name="social_tiktok" label="TikTok" placeholder="@sualoja" />
          <TextField wide name="social_website" label="Site" placeholder="https://www.sualoja.com.br" />
        </div>
        <Remark title="Aplicação automática.">
          Ao salvar, nome, cores, contatos, logo e identificação do caixa são aplicados no aplicativo e sincronizados
          com o Cloud.
        </Remark>
      </section>

      {logoAction && (
        <LogoDialog
          action={logoAction}
          onStored={settings => form.adopt(settings, logoKeys)}
          onClose={() => setLogoAction(null)}
        />
      )}
    </>
  )
}

/** The six colours as they are being chosen; the same object as long as none of them changes. */
function useColors(form: SettingsForm): TenantColors {
  // The form object is new after every edit, so it is no use as a dependency. This text changes
  // only with a colour: typing a shop name leaves it equal, and the preview does not run again.
  // Reading raw with ?? matters too, because an emptied colour stays '' while it is retyped, where
  // text would treat it like one never stored.
  const texts = JSON.stringify(tenantColorFields.map(({ key, fallback }) => [key, form.raw(key) ?? fallback]))
  // Parsing the pairs back, instead of reading the form again, keeps the result dependent on the
  // text alone.
  return useMemo(() => Object.fromEntries(JSON.parse(texts)) as TenantColors, [texts])
}

/**
 * The name typed for the till wins as it is. Without one, the brand name or else the company's
 * name gets the suffix, so the logo line and the watermark sample show the same result.
 */
function tillName(form: SettingsForm): string {
  const shop = form.text('tenant_trade_name') || form.text('company_name', 'Minha Empresa')
  return form.text('pdv_display_name') || `${shop} - Quorvo`
}

/** How the sign will lie in the paper of the selling screen. */
function Watermark({ form, branding }: { form: SettingsForm; branding: Branding }) {
  // Only a stored '0' hides the contacts; a key that was never stored counts as shown.
  const socials = form.text('pdv_show_socials') !== '0'
  // The confirmed branding supplies what cannot be edited as a field here, such as the logo, and
  // the draft covers the rest. Facebook is left empty whatever was typed, so the sample gets none.
  const draft: Branding = {
    ...branding,
    pdvName: tillName(form),
    showWatermark: form.text('pdv_show_watermark') !== '0',
    showSocials: socials,
    whatsapp: form.text('social_whatsapp') || form.text('company_phone'),
    instagram: form.text('social_instagram'),
    facebook: '',
    tiktok: form.text('social_tiktok'),
  }
  // Medium has no entry of its own: it gets the 136px below, as does a missing or unknown size.
  const widths: Record<string, string> = { small: '96px', large: '176px' }
  // CSS variables carry the two measures into the sample. The stored percentage becomes a
  // fraction, so '10' gives 0.1.
  const style = {
    '--pdv-watermark-opacity': Number(form.text('pdv_watermark_opacity', '10')) / 100,
    '--pdv-logo-scale': widths[form.text('pdv_logo_scale')] ?? '136px',
  }
  return (
    <figure className="watermark-sample wide" style={style as React.CSSProperties}>
      <BrandWatermark branding={draft} />
      {!socials && <figcaption className="quiet">Redes sociais ocultas no frente de caixa</figcaption>}
    </figure>
  )
}

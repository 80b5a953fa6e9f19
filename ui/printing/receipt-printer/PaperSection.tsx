/*
 * Edits the layout of the receipt on its paper: margin, scale, feed, position, darkness and font
 * size. All of it lives in the shared form as text, and numbers are converted only where a control
 * needs them. The economic mode is merely asked for here; the caller's `onEconomic` decides which
 * settings it touches. Compact spacing also reaches beyond this section, since the content section
 * hides the choice of model while it is on.
 */
import { printers } from '../../../common/printing/printer-names'
import { SelectField, SwitchSetting } from '../../settings/form/fields'
import { useForm } from '../../settings/form/form'
import { Remark } from '../../settings/form/Remark'
import { Button } from '../../shell/kit/buttons/Button'
import { Setting } from '../../shell/kit/choices/Setting'
import { Head } from '../../shell/kit/figures/Head'
import * as options from './options'

/** Where the receipt stands on the paper, and how much of it it takes. */
export function PaperSection({ onEconomic }: { onEconomic(): void }) {
  const form = useForm()
  // Called on its own from here on, detached from the form, so `form.text` must keep working
  // without `this`.
  const text = form.text
  // Settings are text while the hint needs a number: an unset size gives 100 and reads '100%'. The
  // slider moves from 80 to 130 in steps of 5, and its value goes back into the form as the string
  // the event carries, for instance '95'.
  const size = Number(text('printer_font_scale', '100'))
  // Margins, feeds, useful widths and shifts build their options from the current value, while
  // scales, alignments and darknesses are fixed lists. The useful width can be edited only with
  // the 'custom' profile: a disabled fieldset disables the controls inside it, and the stored
  // width is left as it is. The test on the printer's name picks the title of the remark and
  // changes no setting.
  return (
    <section>
      <Head title="Papel e aproveitamento" below="Ajuste tamanho, margem e espaço final.">
        <Button onClick={onEconomic}>Modo econômico</Button>
      </Head>
      <div className="fields">
        <SelectField
          name="printer_margin_mm"
          label="Margem"
          options={options.margins(text('printer_margin_mm', '1'))}
          usually="1"
        />
        <SelectField name="printer_scale_percent" label="Escala ant corte" options={options.scales} usually="100" />
        <SelectField
          name="printer_feed_mm"
          label="Avanço final"
          options={options.feeds(text('printer_feed_mm', '0'))}
          usually="0"
        />
        <fieldset disabled={text('printer_profile', 'auto_safe') !== 'custom'}>
          <SelectField
            name="printer_content_width_mm"
            label="Largura útil"
            options={options.contentWidths(text('printer_content_width_mm'))}
          />
        </fieldset>
        <SelectField name="printer_alignment" label="Alinhamento" options={options.alignments} usually="center" />
        <SelectField
          name="printer_left_offset_mm"
          label="Ajuste horizontal"
          hint="Negativo move para a esquerda; positivo, para a direita."
          options={options.shifts(text('printer_left_offset_mm', '0'))}
          usually="0"
        />
        <SelectField
          name="printer_darkness"
          label="Intensidade do preto"
          hint="Impressora térmica usa preto; a tonalidade física também depende do driver e do papel."
          options={options.darknesses}
          usually="normal"
          wide
        />
      </div>
      <div className="settings">
        <Setting wide title="Tamanho da fonte" hint={`${size}%`} changed={form.isChanged('printer_font_scale')}>
          <input
            type="range"
            aria-label="Tamanho da fonte do cupom"
            aria-valuetext={`${size}%`}
            min={80}
            max={130}
            step={5}
            value={size}
            onChange={event => form.set({ printer_font_scale: event.target.value })}
          />
        </Setting>
        <Remark
          title={
            printers.aiyin.test(text('printer_name'))
              ? 'Aiyin detectada: largura segura aplicada'
              : 'Largura protegida contra corte lateral'
          }
        >
          O centro agora é aplicado também quando o PDV usa o papel configurado no driver. Se a impressora puxar para um
          lado, use o ajuste horizontal sem aumentar a largura e sem cortar os valores.
        </Remark>
        <SwitchSetting
          name="printer_full_width"
          title="Forçar toda a largura (não recomendado)"
          hint="Pode cortar a lateral em Aiyin e outras térmicas."
        />
        <SwitchSetting name="printer_trim_blank" title="Remover branco no final" />
        <SwitchSetting name="printer_compact_mode" title="Espaçamento compacto" />
      </div>
    </section>
  )
}

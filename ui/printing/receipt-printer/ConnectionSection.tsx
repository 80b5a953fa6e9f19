/*
 * Edits how the receipt printer is reached, which paper is in it and what happens at the end of a
 * sale. Transport and paper are read from the shared form on each render and decide which fields
 * appear: an installed printer for the Windows driver, host and port for the network, port and
 * speed for serial. `connected` brings what was found on this computer, namely printers, ports and
 * status. The fields are given the name of their setting and work on the form, so nothing is saved
 * here.
 */
import type { SettingKey } from '../../../common/settings/table'
import { SelectField, SwitchSetting, TextField } from '../../settings/form/fields'
import { useForm } from '../../settings/form/form'
import { OnOff } from '../../shell/kit/choices/OnOff'
import { Setting } from '../../shell/kit/choices/Setting'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import * as options from './options'
import { commandMode, isSheet } from './rules'
import type { Connected, PrinterStatus } from './use-printer-settings'

/** Which printer this is, how it is reached and what is in it. */
export function ConnectionSection({ connected }: { connected: Connected }) {
  const form = useForm()
  // The fallback equals the `usually` of the transport field below; if the two parted, an unset
  // transport could show one connection and the fields of another. The same goes for the paper.
  const transport = form.text('printer_transport', 'windows')
  const paper = form.text('printer_width', '80')
  const throughDriver = transport === 'windows'
  // Worked out from the transport and the stored mode together, and used as the usual choice of
  // the mode field, which is shown only when the printer is not reached through the driver.
  const mode = commandMode({ printer_transport: transport, printer_command_mode: form.text('printer_command_mode') })
  // Each roll width has a column setting of its own, so going from 80 to 58 leaves the count for
  // 80 untouched. Paper '58' edits `printer_columns_58`, usually 32; '80' edits
  // `printer_columns_80`, usually 42. The name is also the key of the field, which makes React
  // build a new field when the setting changes instead of reusing the old one.
  const columns: SettingKey = paper === '58' ? 'printer_columns_58' : 'printer_columns_80'
  // There may be no status yet; then there is no warning either.
  const warning = connected.status?.driver.warning
  // The fields for columns and feed and the cutter switch are left out for sheet paper, whatever
  // the transport. The port field drops all but digits and keeps the first five, so '9100/tcp'
  // becomes '9100'.
  return (
    <section>
      <Head title="Impressora e automação" below={statusText(connected.status, transport)} />
      <div className="fields">
        <SelectField
          name="printer_transport"
          label="Conexão da impressora"
          options={options.transports}
          usually="windows"
          hint={throughDriver && 'O modo de impressão e o tamanho da página são os do driver do Windows.'}
        />
        {throughDriver ? (
          <InstalledPrinter {...connected} />
        ) : (
          <SelectField
            name="printer_command_mode"
            label="Modo de impressão"
            options={options.commandModes}
            usually={mode}
          />
        )}
        {transport === 'network' && (
          <>
            <TextField name="printer_network_host" label="IP da impressora" placeholder="Ex.: 192.168.1.50" />
            <TextField
              name="printer_network_port"
              label="Porta TCP"
              inputMode="numeric"
              clean={typed => typed.replace(/\D/g, '').slice(0, 5)}
              otherwise="9100"
            />
          </>
        )}
        {transport === 'serial' && (
          <>
            <SelectField
              name="printer_serial_port"
              label="Porta COM / Bluetooth"
              options={[
                ['', 'Procurar nas portas disponíveis'],
                ...connected.ports.map(({ path, friendlyName, manufacturer }) => {
                  // The friendly name goes before the manufacturer. COM3 with the name 'USB
                  // Serial' reads 'COM3 • USB Serial', and with neither it is just 'COM3'; the
                  // value stored is the path in both cases.
                  const maker = friendlyName || manufacturer
                  return [path, maker ? `${path} • ${maker}` : path] as const
                }),
              ]}
            />
            <SelectField
              name="printer_serial_baud"
              label="Velocidade da porta"
              options={options.speeds}
              usually="9600"
            />
          </>
        )}
        <SelectField
          name="printer_profile"
          label="Perfil da impressora"
          options={options.profiles}
          usually="auto_safe"
        />
        <SelectField name="printer_width" label="Papel / bobina" options={options.papers} usually="80" />
        {!isSheet(paper) && (
          <>
            <SelectField
              key={columns}
              name={columns}
              label="Colunas do texto ESC/POS"
              options={paper === '58' ? options.columns58 : options.columns80}
              usually={paper === '58' ? '32' : '42'}
            />
            <SelectField
              name="printer_feed_lines"
              label="Avanço após o cupom"
              options={options.feedLines(form.text('printer_feed_lines', '1'))}
              usually="1"
            />
          </>
        )}
      </div>
      {warning && (
        <Notice type="warning">
          <b>Driver somente texto detectado.</b> {warning}
        </Notice>
      )}
      <div className="settings">
        <SwitchSetting
          name="print_after_sale"
          title="Deixar “Imprimir cupom” pré-selecionado"
          hint="O caixa sempre pergunta no final; esta opção define apenas qual resposta recebe o foco primeiro."
        />
        {!isSheet(paper) && (
          <SwitchSetting
            name="printer_cut_paper"
            title="Minha impressora tem guilhotina"
            hint={
              throughDriver
                ? 'Pelo driver do Windows, habilite o corte ao fim do documento nas preferências da impressora. O PDV ajusta o comprimento do cupom.'
                : 'Envia o corte ESC/POS quando ativado. Use somente se a impressora possui guilhotina.'
            }
          />
        )}
        <SwitchSetting
          name="printer_silent"
          title="Impressão silenciosa"
          hint="Não abre a janela do Windows durante o atendimento."
        />
        {throughDriver && <TextCompatibility />}
      </div>
    </section>
  )
}

/**
 * The first match wins, so the order of the checks is the order of importance. Without a status,
 * or with nothing configured, the text says what to fill in for the transport: a null status with
 * 'serial' asks for the port.
 */
function statusText(status: PrinterStatus | null, transport: string): string {
  // Asked before `configured`, or a virtual printer that is configured would be reported as an
  // ordinary one. It matters only for the Windows driver, since the other transports use no
  // installed printer.
  if (transport === 'windows' && status?.virtualOnly)
    return 'Somente impressora virtual encontrada • instale o driver da térmica'
  if (status?.configured) return status.found ? 'Impressora configurada' : 'A impressora configurada não foi encontrada'
  if (transport === 'network') return 'Informe o IP da impressora'
  return transport === 'serial' ? 'Escolha a porta da impressora' : 'Selecione uma impressora instalada no Windows'
}

/**
 * The list and the manual field edit the same setting, `printer_name`. The manual one joins in
 * when the lookup failed or found no printers, and a name typed there turns up in the list as
 * well.
 */
function InstalledPrinter({ printers, lookupError }: Connected) {
  const form = useForm()
  const chosen = form.text('printer_name')
  // A chosen name that was not found gets an option of its own, so the list can still show it.
  // With 'CUPOM' stored and absent from the printers, the list offers 'CUPOM • informada
  // manualmente' ahead of those found.
  const listed = printers.some(({ name }) => name === chosen)
  return (
    <>
      <SelectField
        wide
        name="printer_name"
        label="Impressora instalada"
        options={[
          ['', 'Impressora padrão do Windows'],
          ...(chosen && !listed ? [[chosen, `${chosen} • informada manualmente`] as const] : []),
          ...printers.map(
            ({ name, displayName, isDefault }) =>
              [name, `${displayName || name}${isDefault ? ' • padrão' : ''}`] as const,
          ),
        ]}
      />
      {(lookupError || !printers.length) && (
        <TextField
          wide
          name="printer_name"
          label="Nome manual da impressora"
          hint="Use exatamente o nome mostrado em Impressoras e scanners do Windows. Ex.: CUPOM."
          placeholder="Ex.: CUPOM"
          maxLength={220}
        />
      )}
    </>
  )
}

/** One printer may want plain text while every other document of the computer is drawn. */
function TextCompatibility() {
  const form = useForm()
  // The setting holds the name of a printer, not a yes or no. With 'A' stored, choosing 'B' shows
  // the switch off without writing anything, and going back to 'A' shows it on again. Switching it
  // on for 'B' replaces 'A', so one printer at a time can have it. A name is required, since two
  // unset names would otherwise compare as equal and show the switch on.
  const printer = form.text('printer_name')
  return (
    <Setting
      wide
      title="Texto compatível somente nesta impressora"
      hint={`${printer || 'Escolha a impressora pelo nome'} • aplica ESC/POS aos cupons não fiscais e ao teste. Outras impressoras, etiquetas e notas fiscais mantêm seus modos.`}
      changed={form.isChanged('printer_text_compat_target')}
    >
      <OnOff
        disabled={!printer}
        on={!!printer && form.text('printer_text_compat_target') === printer}
        onChange={on => form.set({ printer_text_compat_target: on ? printer : '' })}
      />
    </Setting>
  )
}

/*
 * Shows the state of a scale on a serial port, starts and cancels the search for it, and offers
 * the connection settings for change by hand. State and actions come from useEquipment, while the
 * chosen port and the other settings come from the form. A successful search hands its stored
 * settings back to that form. While a search runs, the cancel button and the progress text take
 * the place of the single-port button, the general hint and the last search error.
 */
import { SelectField, SwitchSetting, TextField } from '../../settings/form/fields'
import { useForm } from '../../settings/form/form'
import { Button } from '../../shell/kit/buttons/Button'
import { Figure } from '../../shell/kit/figures/Figure'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { Fold } from '../Fold'
import { NumberField } from '../NumberField'
import type { Equipment, Port } from '../use-equipment'

/**
 * The first entry is the value of `scale_serial_profile`, which `detect` sends along as the
 * profile. An empty one is sent as 'auto', so the `usually` of the select below has to stay in
 * step with that fallback.
 */
const profiles = [
  ['auto', 'Automático • protocolos compatíveis'],
  ['prix_8217', 'Toledo / Prix 8217 • P05A, P05B, P06 e P07'],
  ['prix_3_plus', 'Toledo / Prix 3 Plus • Prt1 e Prt3'],
  ['urano_std', 'Urano UDC • Std01 a Std05'],
  ['urano_pop', 'Urano POP-S / POP-Z • USE-P2'],
  ['ascii', 'Outras marcas • ASCII com kg/g e ST/US'],
  ['generic', 'Outra balança • texto numérico manual'],
] as const

/** A scale on a cable: the program looks for it, and whoever knows better sets it up by hand. */
export function SerialScale({ of: { scale, ports, busy, detect, cancelDetection, listPorts } }: { of: Equipment }) {
  const form = useForm()
  // The port in the draft, which may not be saved yet. When it is empty, there is no button for a
  // single port. `detect` takes a path as its argument, so the buttons wrap it in an arrow
  // function; handed over directly, it would get the click event as the path.
  const chosen = form.text('scale_serial_port')
  const off = busy !== ''
  // Either sign is enough: 'prix' is the name under which `detect` runs on this screen, and
  // `scale.detecting` comes with the status of the scale, so a search is also shown when no action
  // runs here. The cancel button ignores `off`, which is true for as long as `detect` runs.
  const searching = busy === 'prix' || scale.detecting
  // Missing parts are left out together with their separator. A port COM3 with the friendly name
  // "USB Serial" gives "COM3 • USB Serial"; with neither name nor manufacturer it gives "COM3".
  const listed = ports.map(({ path, friendlyName, manufacturer }) =>
    [path, friendlyName || manufacturer].filter(Boolean).join(' • '),
  )
  return (
    <>
      <section>
        <Head
          above="USB / SERIAL • VÁRIAS MARCAS"
          title="Conecte a balança e deixe o PDV procurar"
          below="Coloque um peso acima do mínimo do equipamento. Reconhecemos o protocolo recebido e salvamos a conexão neste computador."
        />
        <div className="figures three">
          {scale.connected ? (
            <Figure name={[scale.model, `${scale.port || chosen || 'Porta'} conectada`].filter(Boolean).join(' • ')}>
              {scale.reading}
            </Figure>
          ) : (
            <Figure name="BALANÇA" hint={scale.lastError || 'Selecione a porta e teste a conexão.'}>
              Aguardando conexão
            </Figure>
          )}
        </div>
        <div className="scale-search">
          <SelectField name="scale_serial_profile" label="Modelo ou protocolo" usually="auto" options={profiles} />
          <Button busy={searching && 'Procurando balança...'} disabled={off} onClick={() => detect()}>
            Detectar e conectar
          </Button>
          {searching ? (
            <Button onClick={cancelDetection}>Cancelar busca</Button>
          ) : (
            chosen && (
              <Button disabled={off} onClick={() => detect(chosen)}>
                Buscar só em {chosen}
              </Button>
            )
          )}
        </div>
        <p className="remark" role="status">
          {searching
            ? searchText(scale.progress)
            : 'O botão principal procura em todas as portas disponíveis, mesmo se a porta USB mudou. A conexão só é salva após duas respostas reconhecidas.'}
        </p>
        {!searching && <Notice type="error">{scale.detectionError}</Notice>}
        <div className="scale-ports">
          <p className="remark">
            {listed.length
              ? `Portas encontradas: ${listed.join('; ')}`
              : 'Nenhuma porta COM listada. No USB da Toledo 8217, confira o driver e use Atualizar portas após conectar o cabo de dados.'}
          </p>
          <Button look="ghost" busy={busy === 'ports' && 'Procurando...'} disabled={off} onClick={listPorts}>
            Atualizar portas
          </Button>
        </div>
        <div className="settings">
          <SwitchSetting
            wide
            name="scale_auto_add"
            title="Adicionar o produto quando o peso estabilizar"
            hint="Selecione o produto, aguarde o peso estável e retire-o até zerar antes do próximo. Também é possível confirmar o peso manualmente."
          />
        </div>
      </section>
      <div className="sections">
        <Fold title="Ajustes manuais de porta e protocolo">
          <ManualSettings ports={ports} />
        </Fold>
        <Fold title="USB, drivers e compatibilidade">
          <Help driverPage={form.text('scale_driver_url')} />
        </Fold>
      </div>
    </>
  )
}

/**
 * Only the parities that need a word of their own. Anything else, 'none' included, falls back to
 * "nenhuma" in `searchText`.
 */
const parities: Record<string, string> = { even: 'par', odd: 'ímpar' }

/**
 * Without progress the text speaks of the available ports and leaves out speed and parity. With
 * port COM3, 9600 baud and parity 'even' it begins "Testando COM3 • 9600 baud • paridade par."
 */
const searchText = (at: Equipment['scale']['progress']): string =>
  `Testando ${at?.port || 'portas disponíveis'}${at ? ` • ${at.baudRate} baud • paridade ${parities[at.parity] ?? 'nenhuma'}` : ''}. Você pode cancelar a busca.`

/**
 * Texts and not numbers, because the draft holds its values as text. The 9600 that the select
 * names as usual has to remain among them.
 */
const speeds = ['300', '1200', '2400', '4800', '9600', '19200', '38400', '57600', '115200']

/**
 * The connection settings for whoever knows them. Command and interval are drawn only when the
 * reading mode is 'polling', since only then does the program ask the scale. The `clean` of the
 * command keeps hex digits and spaces, so "05h" becomes "05".
 */
function ManualSettings({ ports }: { ports: readonly Port[] }) {
  const { text } = useForm()
  const chosen = text('scale_serial_port')
  // The chosen port can be absent from the list, for example while the cable is out. It then gets
  // an option of its own, so that the select still has one for the stored value: with COM5 chosen
  // and only COM3 listed, the options are the search, COM5 and COM3. A listed port is not added
  // again, which would give two options with the same value.
  const known = ports.some(({ path }) => path === chosen)
  return (
    <div className="fields">
      <SelectField
        name="scale_serial_port"
        label="Porta COM"
        hint="Conecte a balança e atualize as portas."
        options={[
          ['', 'Procurar nas portas disponíveis'],
          ...(chosen && !known ? [[chosen, chosen] as const] : []),
          ...ports.map(({ path, manufacturer }) => [path, manufacturer ? `${path} • ${manufacturer}` : path] as const),
        ]}
      />
      <SelectField
        name="scale_serial_baud"
        label="Velocidade"
        usually="9600"
        options={speeds.map(speed => [speed, `${speed} baud`] as const)}
      />
      <SelectField
        name="scale_serial_data_bits"
        label="Bits de dados"
        usually="8"
        options={[
          ['7', '7 bits'],
          ['8', '8 bits'],
        ]}
      />
      <SelectField
        name="scale_serial_parity"
        label="Paridade"
        usually="none"
        options={[
          ['none', 'Nenhuma'],
          ['even', 'Par'],
          ['odd', 'Ímpar'],
        ]}
      />
      <SelectField
        name="scale_serial_stop_bits"
        label="Bits de parada"
        usually="1"
        options={[
          ['1', '1'],
          ['2', '2'],
        ]}
      />
      <SelectField
        name="scale_serial_read_mode"
        label="Modo de leitura"
        usually="continuous"
        options={[
          ['continuous', 'Transmissão contínua'],
          ['polling', 'Consulta automática'],
        ]}
      />
      <NumberField name="scale_serial_integer_decimals" label="Casas decimais recebidas" />
      <NumberField name="scale_stable_reads" label="Leituras para estabilizar" />
      {text('scale_serial_read_mode') === 'polling' && (
        <>
          <TextField
            name="scale_serial_command_hex"
            label="Comando de consulta (HEX)"
            placeholder="Ex.: 05"
            clean={typed => typed.replace(/[^\da-f ]/gi, '')}
          />
          <NumberField name="scale_serial_poll_ms" label="Intervalo da consulta (ms)" />
        </>
      )}
    </div>
  )
}

/**
 * Fixed advice, except for the driver's page: that comes from the setting `scale_driver_url`, is
 * shown as plain text and is left out when empty.
 */
const Help = ({ driverPage }: { driverPage: string }) => (
  <>
    <p>
      Na Prix 8217, a conexão USB usa o driver oficial Toledo e aparece como porta COM no Windows. A busca testa
      automaticamente sem paridade e com paridade par. Use cabo de dados e a saída de comunicação com o computador.
    </p>
    {driverPage && <p>Driver oficial: {driverPage}</p>}
    <p>
      Outras marcas funcionam quando usam um dos formatos acima. Ajuste o protocolo da balança conforme o manual.
      Modelos com protocolo proprietário, rede ou USB que não cria porta COM precisam de adaptação específica.
    </p>
    <p>
      Depois de reconhecer, compare o peso com o visor. No produto, use KG e preço por quilo. A adição automática exige
      peso estável e a retirada do produto até zerar antes da próxima pesagem.
    </p>
  </>
)

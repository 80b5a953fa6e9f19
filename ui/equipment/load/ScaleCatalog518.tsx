/*
 * Draws the panel that prepares the product file for a label scale: choose a folder, look at the
 * products, confirm them, write the file. The state of the load lives in `load`, which useLoad
 * builds; the components here hold only whether the part is open and the address and answer of the
 * network test. Buttons call methods of `load`, and while its `busy` names a running action they
 * are disabled. Writing needs a folder and `load.ready`, which stands for a confirmed preview with
 * at least one product and no issues.
 */
import { ChevronDown } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useForm } from '../../settings/form/form'
import { Remark } from '../../settings/form/Remark'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { Field } from '../../shell/kit/fields/Field'
import { Notice } from '../../shell/kit/notices/Notice'
import { onShopClock } from '../../shell/words/shop-clock'
import { Fold } from '../Fold'
import { Review } from './Review'
import type { Load } from './use-load'

/** The products of a label scale in the network, which the maker's own program takes from a file. */
export function ScaleCatalog518({ load }: { load: Load }) {
  // Held in state so that an error can open the part, and so that its content is mounted only
  // while it is open. Closing it unmounts the Panel and drops the address and answer of the
  // network test; the terms and the preview survive, because they belong to `load`.
  const [open, setOpen] = useState(false)
  const lastError = load.configuration?.lastError

  // A scale with old prices must not wait until somebody looks into a closed part.
  useEffect(() => {
    // Runs when the text of the error changes, not on every render. The user can therefore close
    // the part again, and a status that brings the same text leaves it closed. An error that goes
    // away does not close it.
    if (lastError) setOpen(true)
  }, [lastError])

  return (
    <div className="sections scale-load">
      <details open={open} onToggle={event => setOpen(event.currentTarget.open)}>
        <summary>
          <b>Urano BA37 • rede e etiquetas</b>
          <small>Produtos e preços pelo Urano Connect</small>
          <Icon of={ChevronDown} />
        </summary>
        {open && (load.refusal ? <Notice type="error">{load.refusal}</Notice> : <Panel load={load} />)}
      </details>
    </div>
  )
}

/**
 * Drawn only when there is no refusal. `configuration` is undefined until the first status has
 * come: writing, opening the folder and the automatic switch are disabled until then, while
 * choosing a folder and looking at the products are not.
 */
function Panel({ load }: { load: Load }) {
  const { preview, configuration, busy } = load
  const programPage = useForm().text('scale_load_program_url')
  const off = busy !== ''
  // Undefined counts as off. While it is on, the switch needs no review, so it can be turned off
  // with an unconfirmed preview; turning it on needs both `load.ready` and an earlier export.
  const automatic = configuration?.automatic === true
  return (
    <div className="record-part">
      {/* What must be put right comes first. */}
      <Notice type="error">{configuration?.lastError}</Notice>
      <p>
        Conecte a BA37 e o computador à mesma rede. O Urano Connect encontra a balança automaticamente. O PDV prepara o
        arquivo de produtos; o Connect importa e transmite a carga.
      </p>
      {programPage && (
        <div className="tools">
          <Button disabled={off} onClick={load.getProgram}>
            Obter Urano Connect no fabricante
          </Button>
        </div>
      )}
      <div className="fields">
        <Figures load={load} name="department" label="Departamento no Connect" />
        <Figures
          load={load}
          name="validityDays"
          label="Validade desta carga (dias)"
          placeholder="0 = sem data de validade"
        />
      </div>
      <Remark>
        Inclui produtos ativos com PLU (código da balança) em KG ou UN. Use no Connect o formato MGV / ITENSMGV. Confira
        os PLUs e o preço por quilo antes da carga.
      </Remark>
      <div className="tools">
        <Button busy={busy === 'folder'} disabled={off} onClick={load.choose}>
          1. Escolher pasta
        </Button>
        <Button busy={busy === 'preview'} disabled={off} onClick={load.look}>
          2. Conferir produtos
        </Button>
      </div>
      {configuration?.folder && (
        <p className="remark">
          Pasta exclusiva desta empresa: <b>{configuration.folder}</b>
        </p>
      )}
      {preview && <Review of={preview} confirmed={load.confirmed} disabled={off} onConfirm={load.confirm} />}
      <div className="tools">
        <Button
          busy={busy === 'export' && 'Gerando...'}
          disabled={off || !configuration?.folder || !load.ready}
          onClick={load.write}
        >
          3. Gerar arquivo para o Connect
        </Button>
        <Button busy={busy === 'open'} disabled={off || !configuration?.lastExport} onClick={load.open}>
          Abrir pasta do arquivo
        </Button>
        <Button
          busy={busy === 'automatic'}
          disabled={off || !(automatic || (load.ready && configuration?.lastExport))}
          onClick={load.switchAutomatic}
        >
          {automatic ? 'Desativar atualização automática' : 'Ativar atualização automática do arquivo'}
        </Button>
      </div>
      <Remark>
        {automatic
          ? 'Automático ativo nesta empresa: alterações de preço e cadastro geram o arquivo em até 1 minuto. O Connect deve estar aberto e configurado para importação/carga contínua.'
          : 'A carga de rede será feita pelo Urano Connect. Gerar o arquivo não confirma que a balança recebeu os produtos.'}
      </Remark>
      <Remark>
        Peso ao vivo por rede: aguardando confirmação do protocolo da BA37 pela Urano. A leitura por etiqueta e a
        conexão USB/COM continuam disponíveis abaixo.
      </Remark>
      {configuration?.lastExport && (
        <p className="remark">
          Último arquivo: {onShopClock(configuration.lastExport).toLocaleString('pt-BR')} • {configuration.lastCount}{' '}
          produtos
        </p>
      )}
      <Fold title="Diagnóstico da conexão de rede">
        <NetworkTest load={load} />
      </Fold>
    </div>
  )
}

/**
 * One numeric term of the load. Each change goes through `load.change`, which also drops the
 * preview and its confirmation, because they were made for the old terms. The value stays text:
 * "1a2" becomes "12", and an emptied field is "" and not 0.
 */
function Figures({
  load,
  name,
  label,
  placeholder,
}: {
  load: Load
  name: keyof Load['terms']
  label: string
  placeholder?: string
}) {
  return (
    <Field label={label}>
      <input
        className="input"
        inputMode="numeric"
        autoComplete="off"
        maxLength={3}
        placeholder={placeholder}
        disabled={load.busy !== ''}
        value={load.terms[name]}
        onChange={event => load.change({ [name]: event.target.value.replace(/\D/g, '') })}
      />
    </Field>
  )
}

/**
 * Tries the typed address through `load.test`, which supplies the port itself. The label of the
 * button repeats that number, so the two have to be changed together.
 */
function NetworkTest({ load }: { load: Load }) {
  const [host, setHost] = useState('')
  // Empty means that no answer is drawn. A test that yields nothing also ends here as "", through
  // the fallback in the click handler.
  const [answer, setAnswer] = useState('')
  const off = load.busy !== ''
  return (
    <>
      <div className="network-test">
        <Field label="IP mostrado na BA37">
          <input
            className="input"
            autoComplete="off"
            placeholder="192.168.1.100"
            disabled={off}
            value={host}
            onChange={event => {
              setHost(event.target.value)
              // An answer belongs to the address it was asked for. Left standing, it would seem to
              // speak of the address being typed now.
              setAnswer('')
            }}
          />
        </Field>
        <Button
          busy={load.busy === 'network'}
          disabled={off || !host.trim()}
          onClick={async () => setAnswer((await load.test(host.trim()))?.message ?? '')}
        >
          Testar porta padrão 33581
        </Button>
      </div>
      {answer && <p role="status">{answer}</p>}
      <Remark>
        Este teste verifica somente o acesso à porta padrão. A identificação e a descoberta automática são feitas pelo
        Urano Connect.
      </Remark>
    </>
  )
}

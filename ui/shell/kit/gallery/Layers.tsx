/*
 * Shows notices, fields with errors, lists in their several conditions and the dialogs, with
 * made-up data and delays in place of a server. The buttons set a single state that says which
 * dialog is mounted, and each dialog clears it through the same close function. The yes-or-no
 * question and the passing notices work differently: they are plain function calls and take no
 * part in that state. The lookup field searches a fixed set of people through an object with the
 * functions it needs.
 */
import { Bell, CloudOff, LockKeyhole, RefreshCw, UserRound } from 'lucide-react'
import { useState } from 'react'
import { isValidCpfCnpj, maskCpfCnpj } from '../../../../common/documents'
import { Button } from '../buttons/Button'
import { confirmAction } from '../dialogs/confirm-action'
import { Dialog, DialogActions } from '../dialogs/Dialog'
import { PinAuthorizationDialog } from '../dialogs/PinAuthorizationDialog'
import { ReasonConfirmDialog } from '../dialogs/ReasonConfirmDialog'
import { SecureNote } from '../dialogs/SecureNote'
import { Field } from '../fields/Field'
import { MoneyInput } from '../fields/MoneyInput'
import { type Lookup, type LookupRecord, RecordLookupField } from '../fields/RecordLookupField'
import { EmptyState } from '../lists/EmptyState'
import { List } from '../lists/List'
import { Loading } from '../lists/Loading'
import { FoldedNotice } from '../notices/FoldedNotice'
import { Notice } from '../notices/Notice'
import { notify } from '../notices/notify'

/**
 * Used twice: as the rows of the filled list and as the source of the records for the lookup.
 */
const people = ['Ana Souza', 'Antônio Nunes', 'Maria Helena Prado', 'Oficina do Tião', 'Padaria Pão da Vila']

/**
 * The id is the place in the list plus one, so Antônio Nunes is 2. Changing the order of the names
 * changes who the preset customer below is.
 */
const records: LookupRecord[] = people.map((name, at) => ({ id: at + 1, name }))

/** Answers like the main process, after a moment; "falha" fails. */
const someone: Lookup = {
  icon: UserRound,
  placeholder: 'Nome, documento ou código',
  async find(text) {
    // The pause leaves time to see the field while it waits.
    await new Promise(done => setTimeout(done, 300))
    // Only this exact word fails. "Falha" with a capital goes on to the search and finds nobody.
    if (text === 'falha') throw new Error('Não foi possível pesquisar.')
    // Both sides are put in lower case, so "pra" finds Maria Helena Prado, but accents count:
    // "antonio" does not find Antônio. Empty text matches everyone. A record without a name gives
    // undefined here and is dropped.
    return records.filter(({ name }) => name?.toLowerCase().includes(text.toLowerCase()))
  },
  // An unknown id is no failure: the promise resolves to undefined.
  read: async id => records.find(record => record.id === id),
  details: ({ id }) => `Código ${id}`,
  // Built from the id alone, so it also works for a record whose name is not known yet: id 2 gives
  // "Código 2 • cadastro vinculado".
  chosen: ({ id }) => `Código ${id} • cadastro vinculado`,
}

/** Accepts the PIN 1234. */
async function checkPin({ pin }: { pin: string }) {
  // The wait comes before the check, so a right and a wrong PIN take equally long to answer.
  await new Promise(done => setTimeout(done, 600))
  // A wrong PIN is reported by rejecting; a right one resolves with no value, so callers must
  // await this and not look for a result.
  if (pin !== '1234') throw new Error('PIN administrativo inválido.')
}

/**
 * One value and not a flag per dialog, so two of these can never be open together; undefined means
 * none.
 */
type Shown = 'dialog' | 'pin' | 'reason' | 'side' | 'second' | undefined

export function Layers() {
  const [shown, setShown] = useState<Shown>()
  // Holds the text as masked, since every change passes through the mask first. By the CPF rule
  // the last check digit here would have to be 0, not 9, so the field opens with its error
  // showing. Inside this component the name hides the browser's global document.
  const [document, setDocument] = useState('864.209.753-19')
  // Null until an amount is entered. It is kept here and not in the dialog, so the amount is still
  // there when the dialog is opened again; the reason beside it is an uncontrolled input and is
  // lost when the dialog goes.
  const [sum, setSum] = useState<number | null>(null)
  // Only an id, without a name: the lookup's read function can supply the rest of the record.
  const [person, setPerson] = useState<LookupRecord | null>({ id: 2 })
  const close = () => setShown(undefined)
  // The common part of what the lists are given. Each list spreads it first and then adds its own
  // data, busy or error, so those must stay after the spread to take effect.
  const request = { error: '', busy: false, reload: () => {} }

  // Each dialog is mounted only while its name is the one shown, so it starts fresh every time.
  // Setting "second" from inside the first dialog takes the first away and puts the other in its
  // place in the same render.
  return (
    <div className="columns">
      <div className="stack">
        <Notice type="success" onClose={() => {}}>
          Caixa aberto recuperado. Você voltou para a tela de venda.
        </Notice>
        <Notice type="warning" onClose={() => {}}>
          Venda liberada sem estoque. Após concluir, Gelo em Cubos ficará com −2 UN.
        </Notice>
        <Notice type="error" onClose={() => {}}>
          Produto não encontrado. A quantidade foi limpa; tente ler novamente.
        </Notice>
        <Notice>Mesa 4 foi atualizada em outro caixa.</Notice>
        <FoldedNotice type="info" busy words="Venda 118 • Autorizando em segundo plano; o caixa já está livre.">
          O caixa permanece livre; a fila fiscal mantém a tentativa salva.
        </FoldedNotice>
        <Field label="Enviando cópia de segurança" hint="64% • faltam 2 minutos">
          <progress value="64" max="100" />
        </Field>
        <Field
          label="CPF ou CNPJ do destinatário"
          error={!isValidCpfCnpj(document) && 'CPF inválido. Confira os números.'}
          hint="Com ou sem pontuação."
        >
          <input
            className="input"
            data-document
            inputMode="numeric"
            value={document}
            onChange={event => setDocument(maskCpfCnpj(event.target.value))}
          />
        </Field>
        <Field label="Observações para o cliente">
          <textarea className="input" rows={2} placeholder="Prazo, entrega, condições ou observações da negociação" />
        </Field>
        <SecureNote icon={LockKeyhole} title="Operação protegida" danger>
          Serão removidos 6 item(ns) somente desta venda.
        </SecureNote>
      </div>

      <div className="stack">
        <div className="buttons">
          <Button onClick={() => setShown('dialog')}>Diálogo</Button>
          <Button onClick={() => setShown('pin')}>Pedir PIN</Button>
          <Button onClick={() => setShown('reason')}>Confirmar com motivo</Button>
          <Button onClick={() => setShown('side')}>Ao lado</Button>
          <Button onClick={async () => notify((await confirmAction('Remover este item da venda?')) ? 'Sim' : 'Não')}>
            Sim ou não
          </Button>
          <Button onClick={() => notify('Produto salvo.')}>Aviso passageiro</Button>
          <Button onClick={() => notify('Sem resposta do servidor.', 'error')}>Aviso de falha</Button>
        </div>
        <Field label="Cliente da devolução" hint="Digite “falha” para ver uma falha.">
          <RecordLookupField of={someone} value={person} onChange={setPerson} label="Cliente" />
        </Field>
        <List of={{ ...request, data: people }} empty="Ninguém cadastrado.">
          {name => (
            <button key={name} type="button">
              {name}
            </button>
          )}
        </List>
      </div>

      <div className="stack">
        <EmptyState
          icon={CloudOff}
          title="Não foi possível buscar os produtos."
          text="Confira a conexão. A venda continua aberta."
        >
          <Button icon={RefreshCw}>Tentar novamente</Button>
        </EmptyState>
        <Loading title="Abrindo módulo…" />
        <List of={{ ...request, data: undefined, busy: true }} empty="">
          {() => null}
        </List>
        <List of={{ ...request, data: undefined, error: 'O servidor não respondeu.' }} empty="">
          {() => null}
        </List>
      </div>

      {shown === 'dialog' && (
        <Dialog
          title="Sangria"
          onClose={close}
          onSubmit={() => {
            // Nothing is recorded: neither the amount nor the reason is read.
            notify('Sangria registrada.')
            // Unmounts the dialog, but leaves the amount in state.
            close()
          }}
          actions={<DialogActions onCancel={close}>Registrar sangria</DialogActions>}
        >
          <Field label="Valor">
            <MoneyInput value={sum} onValueChange={setSum} name="amount" large />
          </Field>
          <Field label="Motivo">
            <input className="input" name="reason" />
          </Field>
          <Button onClick={() => setShown('second')}>Trocar por outro diálogo</Button>
        </Dialog>
      )}
      {shown === 'second' && (
        <Dialog title="Outro diálogo" onClose={close}>
          Ao fechar, o foco volta ao botão que abriu o primeiro.
        </Dialog>
      )}
      {shown === 'pin' && (
        <PinAuthorizationDialog
          title="Limpar venda atual"
          description="Serão removidos 6 item(ns), cliente, desconto e dados fiscais somente desta aba. As outras vendas continuam salvas. (O PIN é 1234.)"
          confirmLabel="Limpar venda agora"
          reasonLabel="Motivo (opcional)"
          danger
          onClose={close}
          onConfirm={async authorization => {
            // Must be awaited: a rejected PIN then skips the close, and the dialog stays open and
            // receives the error through the promise it was given. Only the PIN is read from the
            // authorization.
            await checkPin(authorization)
            // Reached only once the PIN has been accepted.
            close()
          }}
        />
      )}
      {shown === 'reason' && (
        <ReasonConfirmDialog
          title="Excluir fornecedor"
          description="O fornecedor sai das listas. As notas dele continuam guardadas."
          reasonLabel="Motivo da exclusão"
          danger
          onClose={close}
          onConfirm={async () => close()}
        />
      )}
      {shown === 'side' && (
        <Dialog
          title="Avisos"
          className="side"
          closeOnBackdrop
          topLayer
          onClose={close}
          actions={<Button>Marcar como lidos</Button>}
        >
          <EmptyState icon={Bell} title="Nenhum aviso" text="Vendas, contas e estoque avisam aqui." />
        </Dialog>
      )}
    </div>
  )
}

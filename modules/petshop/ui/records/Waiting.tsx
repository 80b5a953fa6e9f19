import type { Ref } from 'react'
import { NextStep } from '../../../../ui/shell/kit/buttons/NextStep'
import { Modal } from '../../../../ui/shell/kit/dialogs/Modal'
import { Loading } from '../../../../ui/shell/kit/lists/Loading'
import { RequestFailed } from '../../../../ui/shell/kit/lists/RequestFailed'
import type { RequestState } from '../../../../ui/shell/request'

type Asked = { of: Pick<RequestState<unknown>, 'error' | 'reload'> }

/** Stands in for a record that is on its way. */
export const Waiting = ({ title, of: { error, reload }, onClose }: Asked & { title: string; onClose(): void }) => (
  <Modal title={title} onClose={onClose}>
    {error ? <RequestFailed error={error} onRetry={reload} /> : <Loading title="Carregando..." />}
  </Modal>
)

/** The same in the column beside a list, with its corner. */
export const WaitingColumn = ({ of: { error, reload }, corner }: Asked & { corner: Ref<HTMLButtonElement> }) => (
  <>
    <section className="aside">
      {error ? <RequestFailed error={error} onRetry={reload} /> : <Loading title="Carregando..." />}
    </section>
    <NextStep ref={corner} shortcut="Ctrl+Enter" disabled>
      Agendar
    </NextStep>
  </>
)

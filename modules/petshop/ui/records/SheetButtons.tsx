import { FileDown, Printer } from 'lucide-react'
import { rendererApi } from '../../../../ui/shell/client'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { notify } from '../../../../ui/shell/kit/notices/notify'
import { useRun } from '../../../../ui/shell/use-run'

/** The record on paper. */
export function SheetButtons({ kind, id }: { kind: 'tutor' | 'pet'; id: number }) {
  const { busy, run } = useRun()
  const print = async () => {
    await rendererApi.invoke(`petshop:${kind}:print`, { id })
    notify('Ficha enviada para impressão.')
  }
  const save = async () => {
    const saved = await rendererApi.invoke(`petshop:${kind}:pdf`, { id })
    if ('filePath' in saved) notify('PDF da ficha gerado.')
  }
  return (
    <>
      <Button icon={Printer} busy={busy === 'print'} disabled={busy !== ''} onClick={() => run('print', print)}>
        Imprimir
      </Button>
      <Button icon={FileDown} busy={busy === 'pdf'} disabled={busy !== ''} onClick={() => run('pdf', save)}>
        PDF
      </Button>
    </>
  )
}

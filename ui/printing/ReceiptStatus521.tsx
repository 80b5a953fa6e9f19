import './status/receipt-status.css'
import { useEffect, useState } from 'react'
import { Button } from '../shell/kit/buttons/Button'
import { Modal } from '../shell/kit/dialogs/Modal'
import { useShell } from '../shell/layout/shell'
import { tenantCacheScope } from '../shell/words/tenant-scope'
import { ReceiptNotice } from './status/ReceiptNotice'
import { ReceiptView } from './status/ReceiptView'
import { dismissReceipt, followReceipts, isDone, type ReceiptJob, receiptJobs } from './status/receipt-jobs'

/** As long as a printer takes, and a look at it. */
const paperShownMs = 10_000
/** Somebody may want to look at a saved receipt; the next notice needs its place all the same. */
const savedShownMs = 60_000

/**
 * The receipts that are printed behind the till. In the head of every screen it covers nothing: the one that matters
 * most speaks there, the others are one press away.
 */
export function ReceiptStatus521() {
  const scope = tenantCacheScope(useShell('account').account)
  useEffect(() => followReceipts(scope), [scope])
  const jobs = receiptJobs(state => state.jobs)
  const [listed, setListed] = useState(false)
  const done = receiptJobs(({ jobs, reprinting }) => jobs.find(job => isDone(job, reprinting)))
  useEffect(() => {
    // Whoever has opened the list still reads it.
    if (!done || listed) return
    const timer = setTimeout(() => dismissReceipt(done.saleId), done.result?.filePath ? savedShownMs : paperShownMs)
    return () => clearTimeout(timer)
  }, [done, listed])
  const [shown, setShown] = useState<ReceiptJob | null>(null)
  const show = (saleId: number) => setShown(jobs.find(job => job.saleId === saleId) ?? null)

  const front = jobs.findLast(({ status }) => status === 'error') ?? jobs.at(-1)
  return (
    <>
      {front && (
        // A press leaves the focus where the next key belongs.
        <section
          className="receipt-status"
          aria-label="Impressão das vendas"
          data-alone={jobs.length === 1 || undefined}
          onMouseDown={event => event.preventDefault()}
        >
          <ReceiptNotice job={front} short onShow={show}>
            <Button look="ghost" className="all" onClick={() => setListed(true)}>
              Ver {jobs.length > 1 && jobs.length}
            </Button>
          </ReceiptNotice>
        </section>
      )}
      {listed && jobs.length > 0 && (
        <Modal title="Impressão das vendas" className="side" topLayer closeOnBackdrop onClose={() => setListed(false)}>
          {jobs.map(job => (
            <ReceiptNotice key={job.saleId} job={job} onShow={show} />
          ))}
        </Modal>
      )}
      {shown && <ReceiptView job={shown} onClose={() => setShown(null)} />}
    </>
  )
}

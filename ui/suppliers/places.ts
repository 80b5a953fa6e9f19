/*
 * Gathers dialogs for the supplier screen under one set of names, each typed as a component or
 * undefined. Whoever uses one has to test for undefined before rendering it, and the same test can
 * decide on its button.
 */
import type { ComponentType } from 'react'
import type { InvoicePhotoParseResult, PurchaseFormRecord } from '../../common/purchasing/form'
import type { InvoiceReviewPayload } from '../../common/purchasing/review'
import { AccessKeyDialog as KeyDialog } from './review/access-key/AccessKeyDialog'
import { InvoiceReviewDialog as ReviewDialog } from './review/InvoiceReviewDialog'

type Place<Props> = ComponentType<Props> | undefined
type Closes = { onClose(): void }
type Done = Closes & { onDone(message?: string): void }

/* Dialogs of this screen that other folders bring. What is not there yet has no button either. */
export const InvoiceReviewDialog: Place<Done & { preview: InvoiceReviewPayload }> = ReviewDialog
export const AccessKeyDialog: Place<Closes & { onFound(preview: InvoiceReviewPayload): void }> = KeyDialog
/**
 * The cast keeps the expected props in the type; a bare undefined would tell callers nothing about
 * them.
 */
export const PurchaseEntryForm = undefined as Place<
  Done & { purchase: PurchaseFormRecord /** What its photos say. */; read?: InvoicePhotoParseResult }
>
export const PhotoReaderDialog = undefined as Place<Closes & { onRead(result: InvoicePhotoParseResult): void }>
export const PhotoPagesDialog = undefined as Place<Closes & { invoiceId: number }>

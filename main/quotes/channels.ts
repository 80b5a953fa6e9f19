/*
 * Binds the quote channel names to the functions that answer them. The whole table passes through
 * namingFields and then byOperator before it is exported, so a handler added here gets both
 * wrappers.
 */
import { byOperator } from '../access/guards'
import { namingFields } from '../frame/field-refusal'
import { checkoutQuote } from './checkout'
import { deleteQuote, duplicateQuote } from './copies'
import { previewQuote, printQuote, saveQuotePdf } from './paper/hand-over'
import { listQuotes } from './records'
import { saveQuote } from './save'
import { emailQuote } from './sending/email'
import { publishQuote } from './sending/publish'
import { followQuoteUp, sendQuoteByWhatsApp } from './sending/whatsapp'
import { addQuoteNote, changeQuoteStatus, quoteStatusOptions } from './status'

/**
 * The key is the string that callers invoke, so renaming one breaks them. Both quotes:event and
 * quotes:timeline:add lead to addQuoteNote, and a change there reaches both.
 */
export const quoteChannels = byOperator(
  namingFields({
    'quotes:status-options': quoteStatusOptions,
    'quotes:list': listQuotes,
    'quotes:save': saveQuote,
    'quotes:duplicate': duplicateQuote,
    'quotes:status': changeQuoteStatus,
    'quotes:event': addQuoteNote,
    'quotes:timeline:add': addQuoteNote,
    'quotes:checkout': checkoutQuote,
    'quotes:preview': previewQuote,
    'quotes:print': printQuote,
    'quotes:pdf': saveQuotePdf,
    'quotes:publish': publishQuote,
    'quotes:whatsapp': sendQuoteByWhatsApp,
    'quotes:charge': followQuoteUp,
    'quotes:email': emailQuote,
    'quotes:delete': deleteQuote,
  }),
)

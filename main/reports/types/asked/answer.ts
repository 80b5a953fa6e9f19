/*
 * Leads a written question to the one function that answers its type. The type is checked first,
 * then the days and hours, and only a question that passed both reaches its answer. A refusal is
 * thrown as an error with a text for the user.
 */
import type { ReportRequest, ReportScope } from '../../../../common/reports/request'
import type { ReportResult } from '../../../../common/reports/result'
import type { SmartReportType } from '../../../../common/reports/types'
import { customersAsked } from './customers'
import { dormantAsked } from './dormant'
import { employeesAsked } from './employees'
import { type Question, questionOf } from './question'
import { bestAsked, leastAsked } from './ranking'
import { productAsked, supplierAsked } from './record'
import { salesAsked } from './sales'

/**
 * The Record type makes the compiler demand an answer for every smart type.
 */
const answers: Record<SmartReportType, (question: Question) => ReportResult> = {
  smart_product: productAsked,
  smart_customers: customersAsked,
  smart_least: leastAsked,
  smart_dormant: dormantAsked,
  smart_employees: employeesAsked,
  smart_supplier: supplierAsked,
  smart_sales: salesAsked,
  smart_best: bestAsked,
}

/** Answers a question that somebody wrote in plain words, with all that it found or not at all. */
export function writtenQuestion(scope: ReportScope, request: ReportRequest): ReportResult {
  // Own keys only: a type such as "toString" would otherwise find an inherited function and pass.
  if (!Object.hasOwn(answers, String(request.type))) throw new Error('Relatório não reconhecido.')
  return answers[request.type as SmartReportType](questionOf(scope, request))
}

import { companyResets } from '../database/companies/switch'
import { steps } from '../database/steps'
import { programResets } from './company-reset'
import { programSteps } from './steps'

/*
 * The database knows no subsystem. Whoever imports this file, before the first company is opened, gives it what they all
 * do to a company's file and what they forget when another one is opened.
 */

steps.splice(0, steps.length, ...programSteps)
companyResets.splice(0, companyResets.length, ...programResets)

import type { ComponentProps } from 'react'
import type { SavedCompany } from './saved-companies'

type SavedCompanyButtonProps = ComponentProps<'button'> & {
  company: SavedCompany
  /** What stands for a name and for an address that are not known. */
  unnamed: string
  noEmail: string
}

/** A company of this computer, one press away; how it stands with it follows at the end. */
export function SavedCompanyButton({ company, unnamed, noEmail, children, ...button }: SavedCompanyButtonProps) {
  const name = company.tenantName.trim()
  return (
    <button type="button" {...button}>
      <span className="initials" aria-hidden="true">
        {(name[0] ?? unnamed).toLocaleUpperCase('pt-BR')}
      </span>
      <span className="two">
        {name || 'Empresa QuorvoOnline'}
        <small className="quiet">{company.email || noEmail}</small>
      </span>
      {children}
    </button>
  )
}

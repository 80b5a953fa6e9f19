import './container.css'
import { Package, Search, X } from 'lucide-react'
import { type FocusEvent, type KeyboardEvent, useEffect, useId, useRef, useState } from 'react'
import { type Fields, idOf, textOf } from '../../../common/fields'
import { rendererApi } from '../../shell/client'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { ContainerResults } from './ContainerResults'
import { useCandidates } from './use-candidates'

/** Which product stands for the empty container: a part of its name, then the line in the list. */
export function ReturnableContainerField({
  productId,
  containerId,
  known,
  onChange,
}: {
  /** The product that is edited; 0 for a new one. */
  productId: number
  containerId: number
  /** The linked product, where the record came with it. */
  known: Fields | undefined
  /** The empty text takes the link away. */
  onChange(containerId: number | '', container: Fields | null): void
}) {
  const listId = useId()
  const input = useRef<HTMLInputElement>(null)
  const [open, setOpen] = useState(false)
  const listed = open && !containerId
  const found = useCandidates(listed, productId)
  const name = useContainerName(containerId, known)

  function choose(container: Fields) {
    // The pressed line goes away with its list.
    input.current?.focus()
    setOpen(false)
    found.type('')
    onChange(idOf(container.id), container)
  }

  function change() {
    onChange('', null)
    setOpen(true)
    input.current?.focus()
  }

  function onKeyDown(event: KeyboardEvent<HTMLElement>) {
    if (event.key === 'Escape' && listed) {
      // Only the list: the editor around it stays open.
      event.stopPropagation()
      event.preventDefault()
      input.current?.focus()
      setOpen(false)
    }
    // The product is saved by its own button.
    if (event.key === 'Enter' && event.target === input.current) event.preventDefault()
    if (event.key !== 'ArrowDown' && event.key !== 'ArrowUp') return
    event.preventDefault()
    setOpen(true)
    const stops = [...event.currentTarget.querySelectorAll<HTMLElement>('input, [role="listbox"] > button')]
    stops[stops.indexOf(document.activeElement as HTMLElement) + (event.key === 'ArrowDown' ? 1 : -1)]?.focus()
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only passes on what the keys and the focus do in it.
    <div
      className="operation-lookup437 container-field"
      onBlur={({ currentTarget, relatedTarget }: FocusEvent<HTMLElement>) => {
        if (!currentTarget.contains(relatedTarget)) setOpen(false)
      }}
      onKeyDown={onKeyDown}
    >
      <div className={containerId ? 'input selected' : 'input'}>
        <Icon of={containerId ? Package : Search} />
        <input
          ref={input}
          name="return_product_id"
          role="combobox"
          aria-label={containerId ? 'Item que volta ao estoque' : 'Buscar cadastro do vasilhame'}
          aria-expanded={listed}
          aria-controls={listId}
          autoComplete="off"
          spellCheck={false}
          placeholder="Digite nome, código, barras ou categoria"
          readOnly={containerId > 0}
          value={containerId ? name : found.search}
          onFocus={() => setOpen(true)}
          onClick={() => setOpen(true)}
          onChange={event => {
            found.type(event.target.value)
            setOpen(true)
          }}
        />
        {containerId ? (
          <Button look="ghost" onClick={change}>
            Trocar
          </Button>
        ) : (
          found.search && <IconButton icon={X} label="Limpar busca de vasilhame" onClick={() => found.type('')} />
        )}
      </div>
      <small className="quiet">
        Selecione o cadastro separado do vasilhame. A consulta também funciona sem internet.
      </small>
      {listed && <ContainerResults id={listId} found={found} onPick={choose} />}
    </div>
  )
}

/** The product may have been taken out of the catalog, and is then known by its number. */
function useContainerName(containerId: number, known: Fields | undefined): string {
  const [fetched, setFetched] = useState<Fields>()
  const ofRecord = idOf(known?.id) === containerId ? textOf(known?.name) : ''
  const missing = containerId > 0 && !ofRecord
  useEffect(() => {
    if (!missing) return
    let wanted = true
    rendererApi.invoke('products:get', { id: containerId }).then(
      product => wanted && setFetched(product as Fields),
      // The number stands in for the name.
      () => {},
    )
    return () => {
      wanted = false
    }
  }, [containerId, missing])
  return ofRecord || (idOf(fetched?.id) === containerId && textOf(fetched?.name)) || `Produto #${containerId}`
}

import { Plus, X } from 'lucide-react'
import { useState } from 'react'
import { Button } from '../../../../../ui/shell/kit/buttons/Button'
import { IconButton } from '../../../../../ui/shell/kit/buttons/IconButton'
import { Head } from '../../../../../ui/shell/kit/figures/Head'
import type { ShopOptions } from '../use-options'

const most = 100

/** What the shop repairs, for this order and those to come. */
export function DeviceTypes({ options, onClose }: { options: ShopOptions; onClose(): void }) {
  const [types, setTypes] = useState<readonly string[]>(options.deviceTypes)
  return (
    <section>
      <Head title="Tipos de aparelho" below="Adicione impressora, televisão ou outro aparelho atendido pela empresa." />
      <div className="repair-checklist">
        {types.map((type, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a type is known by its place alone.
          <div key={at}>
            <input
              className="input"
              aria-label={`Tipo de aparelho ${at + 1}`}
              maxLength={80}
              autoComplete="off"
              value={type}
              onChange={event => setTypes(types.with(at, event.target.value))}
            />
            <IconButton
              icon={X}
              label={`Remover tipo ${type || at + 1}`}
              onClick={() => setTypes(types.toSpliced(at, 1))}
            />
          </div>
        ))}
      </div>
      <div className="more">
        <Button look="ghost" icon={Plus} disabled={types.length >= most} onClick={() => setTypes([...types, ''])}>
          Adicionar tipo
        </Button>
        <Button
          disabled={options.busy}
          onClick={async () => {
            if (await options.save({ deviceTypes: [...types] }, 'Tipos de aparelho salvos.')) onClose()
          }}
        >
          Salvar tipos
        </Button>
        <Button look="ghost" onClick={onClose}>
          Cancelar edição
        </Button>
      </div>
    </section>
  )
}

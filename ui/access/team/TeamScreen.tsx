import '../../../assets/styles/team.css'
import { useState } from 'react'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { Head } from '../../shell/kit/figures/Head'
import { Skeleton } from '../../shell/kit/lists/Skeleton'
import { notify } from '../../shell/kit/notices/notify'
import { OperatorSharingStatus } from '../gates/OperatorSharingStatus'
import { TeamGoalsPanel } from './goals/TeamGoalsPanel'
import { AuditTrail } from './people/AuditTrail'
import { DeleteEmployee } from './people/DeleteEmployee'
import { Directory } from './people/Directory'
import { EmployeeEditor } from './people/EmployeeEditor'
import { EmployeeRecord } from './people/EmployeeRecord'
import type { Employee } from './people/employee'
import { type TeamLists, useTeamLists } from './people/use-team-lists'
import { useLinkedRow } from './use-linked-row'

const areas = [
  { value: 'directory', label: 'Funcionários' },
  { value: 'audit', label: 'Histórico de ações' },
  { value: 'performance', label: 'Metas e desempenho' },
] as const

type Layer = { kind: 'record' | 'delete'; employee: Employee } | { kind: 'edit'; employee: Employee | null }

/** The people of the shop: who they are, what they may do, what they did and what they reach. */
export function TeamScreen() {
  const lists = useTeamLists()
  const [area, setArea] = useState<(typeof areas)[number]['value']>('directory')
  const [layer, setLayer] = useState<Layer | null>(null)
  const [revision, setRevision] = useState(0)
  const close = () => setLayer(null)
  useLinkedRow(lists.people?.rows, employee => setLayer({ kind: 'record', employee }))

  function changed() {
    close()
    setRevision(revision + 1)
    lists.reload()
  }

  return (
    <main className="split team-screen">
      <div className="work" data-area={area}>
        <Head
          level={1}
          above="EQUIPE, FUNÇÕES E RASTREAMENTO"
          title="Equipe e acessos"
          below="Cadastre sua equipe, defina o acesso de cada pessoa e acompanhe o envio aos caixas."
        />
        <Segmented label="Áreas da equipe" choices={areas} value={area} onChange={setArea} />
        {area === 'directory' && (
          <Directory
            lists={lists}
            onOpen={employee => setLayer({ kind: 'record', employee })}
            onEdit={employee => setLayer({ kind: 'edit', employee })}
            onDelete={employee => setLayer({ kind: 'delete', employee })}
          />
        )}
        {area === 'audit' && <AuditTrail lists={lists} />}
        {area === 'performance' && <TeamGoalsPanel notify={notify} />}
      </div>
      <section className="aside team-side" aria-label="Resumo da equipe">
        <Counters lists={lists} />
        <OperatorSharingStatus revision={revision} />
      </section>
      <NextStep hint="Nome, função e PIN individual" onClick={() => setLayer({ kind: 'edit', employee: null })}>
        Novo funcionário
      </NextStep>

      {layer?.kind === 'edit' && <EmployeeEditor employee={layer.employee} onSaved={changed} onClose={close} />}
      {layer?.kind === 'delete' && <DeleteEmployee employee={layer.employee} onDeleted={changed} onClose={close} />}
      {layer?.kind === 'record' && (
        <EmployeeRecord
          key={layer.employee.id}
          employee={layer.employee}
          onEdit={() => setLayer({ kind: 'edit', employee: layer.employee })}
          onClose={close}
        />
      )}
    </main>
  )
}

/** They follow the filters of the lists. */
function Counters({ lists: { people, actions } }: { lists: TeamLists }) {
  const lines = [
    ['FUNCIONÁRIOS', people && `${people.summary.active} ativos`, people?.total],
    ['GESTORES', 'Com autorização ampliada', people?.summary.managers],
    ['PIN INDIVIDUAL', 'Prontos para entrar', people?.summary.pinsReady],
    ['AÇÕES RECENTES', 'No filtro da auditoria', actions?.total],
  ] as const
  return (
    <div className="bill">
      {lines.map(([name, detail, count]) => (
        <div key={name}>
          <p className="two">
            <small>{name}</small>
            {detail ?? <Skeleton>0 ativos</Skeleton>}
          </p>
          <b>{count ?? <Skeleton>00</Skeleton>}</b>
        </div>
      ))}
    </div>
  )
}

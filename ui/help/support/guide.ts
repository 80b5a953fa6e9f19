/** A short way to do one thing, and the screen where it is done. */
export type GuideTask = {
  /** Where "Abrir esta função" leads. */
  route: string
  eyebrow?: string
  title: string
  text: string
}

export type NumberedTask = { task: GuideTask; at: number }

/** The tasks whose words hold what is looked for. Each keeps its place in the whole list, by which people name it. */
export function findTasks(tasks: readonly GuideTask[], search: string): NumberedTask[] {
  const wanted = search.trim().toLocaleLowerCase('pt-BR')
  return tasks
    .map((task, at) => ({ task, at }))
    .filter(({ task }) => `${task.title} ${task.text}`.toLocaleLowerCase('pt-BR').includes(wanted))
}

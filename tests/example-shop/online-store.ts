import { defaultCloudUrl } from '../../main/frame/cloud-address'
import { tellTheCloud } from './tell-the-cloud'

/** The shop sells on the internet, and its first customers have been there. They order what the cloud knows of its goods. */
export async function openStoreOnline(kind: 'online' | 'delivery'): Promise<void> {
  await tellTheCloud()
  const answer = await fetch(`${defaultCloudUrl()}/store/${kind}`, { method: 'POST' })
  if (!answer.ok) throw new Error(`The online store was not opened: ${await answer.text()}`)
}

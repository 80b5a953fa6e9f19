import { Notice } from '../../shell/kit/notices/Notice'
import { useRequest } from '../../shell/request'

/** A chosen page, large enough to type from. Its small picture stands there until the whole one has come. */
export function PagePhoto({ id, alt, thumbnail }: { id: string; alt: string; thumbnail?: string }) {
  const photo = useRequest('purchase:photos:preview', { ids: [id] })
  const image = photo.data?.[0]?.image ?? thumbnail
  return (
    <>
      <Notice of={photo} />
      {image && <img className="page-photo" src={image} alt={alt} />}
    </>
  )
}

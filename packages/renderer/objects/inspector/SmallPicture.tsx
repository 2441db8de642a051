import { fileKindForKey } from '../../text/fileKind.ts';
import type { ObjectListItem } from '../../window/index.ts';
import { ObjectContentView } from '../preview/ObjectContentView.tsx';
import { usePreviewObject } from '../preview/usePreviewObject.ts';

const mostBytes = 1024 ** 2;

interface Props {
  bucketName: string;
  item: ObjectListItem;
  /** Nobody stays to see the picture: it is not read yet. */
  isPassing: boolean;
}

/** Shows a picture that is quick and cheap to read; others are left to the preview. */
export function SmallPicture({ bucketName, item, isPassing }: Props) {
  const { key, size = 0, storageClass = 'STANDARD' } = item;
  const isCheap =
    fileKindForKey(key) === 'image' && size > 0 && size <= mostBytes && storageClass === 'STANDARD';
  const preview = usePreviewObject(
    { bucketName, key },
    // Who comes back to a picture does not load it again. A new one is read with its metadata.
    { enabled: isCheap && !isPassing, staleTime: 5 * 60_000 },
  );
  if (!isCheap || preview.isError || (preview.isSuccess && !preview.data.previewData)) return null;
  return (
    // It leaves room for the addresses below it.
    <div className="grid h-(--room) place-items-center rounded-md bg-canvas p-2 [--room:min(11rem,30cqh)] [&_img]:max-h-[calc(var(--room)-1rem)]">
      {preview.isSuccess && <ObjectContentView objectKey={key} {...preview.data} />}
    </div>
  );
}

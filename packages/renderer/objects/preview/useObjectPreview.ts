import { folderOf } from '../../window/index.ts';
import { useReadOnlyRefusal } from '../../workbench/index.ts';
import { itemOfKey } from '../browser/useBrowserTools.ts';
import { useTools } from '../tools/useTools.tsx';

/** Shows an object of any bucket outside the object browser. Draw the dialog beside what leads to it. */
export function useObjectPreview() {
  const { openTool, dialog } = useTools({
    offers: ({ on }) => on !== 'bucket',
    changeRefusal: useReadOnlyRefusal(),
    subjectFor: (_, given) => ({ bucketName: '', currentPath: '', items: [], ...given }),
  });
  const preview = (bucketName: string, key: string) =>
    openTool('object-preview', { bucketName, currentPath: folderOf(key), items: [itemOfKey(key, [])] });
  return { preview, dialog };
}

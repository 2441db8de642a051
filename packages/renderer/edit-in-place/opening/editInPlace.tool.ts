import { FilePen } from 'lucide-react';
import { useBucketVersioning } from '../../bucket-settings/index.ts';
import { useToast } from '../../ui/index.ts';
import type { Tool } from '../../window/index.ts';
import { readingTime } from '../readingTime.ts';
import { editInPlaceBlockReason, isArchived } from './editInPlaceBlockReason.ts';
import { useEditObject, useIsOpening } from './useEditObject.ts';

/** Opens an object in the program that the user has for it, and brings each save back to the bucket. */
export const editInPlace: Tool = {
  id: 'object-edit-in-place',
  on: 'object',
  label: 'Edit in local app',
  icon: FilePen,
  menu: [1, 1],
  changes: true,
  useOffer({ bucketName, items: [item] }) {
    const isOpening = useIsOpening(bucketName, item!.key);
    if (isArchived(item!.storageClass)) return { obstacle: 'Restore the object from Glacier first' };
    return isOpening ? { obstacle: 'Opening for editing…' } : {};
  },
  useAction(shownBucket = '') {
    const { push } = useToast();
    const edit = useEditObject();
    // The menu that leads here has read it.
    const versioning = useBucketVersioning(shownBucket, { enabled: false });
    return ({ bucketName, items: [item] }) => {
      const { key, size, storageClass } = item!;
      // The menu names it all the same: whoever looks for it there learns what else to do.
      const reason = editInPlaceBlockReason(item!);
      if (reason)
        return push({ title: "Can't edit in place", message: reason, duration: readingTime(reason) });
      const isKnown = bucketName === shownBucket && versioning.isSuccess;
      return edit({
        bucket: bucketName,
        key,
        size,
        storageClass,
        versioning: isKnown ? versioning.data.status : undefined,
      });
    };
  },
};

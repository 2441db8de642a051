/*
 * Offers the download of a single object as a tool: the hook supplies the download function, and
 * the action passes it the first item's address.
 */
import { Download } from 'lucide-react';
import { useDownloadObject } from '../../transfers/index.ts';
import type { Tool } from '../../window/index.ts';

/** Saves an object on this computer. */
export const downloadObject: Tool = {
  id: 'object-download',
  on: 'object',
  label: 'Download',
  icon: Download,
  useAction() {
    const download = useDownloadObject();
    return ({ bucketName, items: [item] }) => download({ bucketName, key: item!.key });
  },
};

/*
 * Gathers the help pages about working with objects into one ordered list, importing each page
 * from its own module.
 */
import type { DocsPageText } from '../../docsPage.ts';
import { browsingObjects } from './browsingObjects.ts';
import { bulkObjectActions } from './bulkObjectActions.ts';
import { creatingFolder } from './creatingFolder.ts';
import { deletingObjects } from './deletingObjects.ts';
import { downloading } from './downloading.ts';
import { editInPlace } from './editInPlace.ts';
import { presignedUrls } from './presignedUrls.ts';
import { previewing } from './previewing.ts';
import { renamingObjects } from './renamingObjects.ts';
import { s3Annotations } from './s3Annotations.ts';
import { splitPaneInspector } from './splitPaneInspector.ts';
import { transfersPanel } from './transfersPanel.ts';
import { uploadFromUrl } from './uploadFromUrl.ts';
import { uploading } from './uploading.ts';
import { uploadProgress } from './uploadProgress.ts';

/**
 * The order runs from everyday tasks to special ones and does not follow the imports:
 * uploadProgress stands behind transfersPanel here. A page that is imported but not entered is
 * absent from the list. The readonly type stops changes at compile time and does not freeze the
 * array.
 */
export const objectManagement: readonly DocsPageText[] = [
  browsingObjects,
  uploading,
  downloading,
  creatingFolder,
  previewing,
  presignedUrls,
  renamingObjects,
  deletingObjects,
  bulkObjectActions,
  editInPlace,
  transfersPanel,
  uploadProgress,
  uploadFromUrl,
  splitPaneInspector,
  s3Annotations,
];

export { InspectorAnnotations } from './annotations/InspectorAnnotations.tsx';
export { RestoreStatusBanner } from './archive/RestoreStatusBanner.tsx';
export { isReadable, useGlacierRestoreStatus } from './archive/useGlacierRestoreStatus.ts';
export { useObjectMetadata } from './object-metadata/useObjectMetadata.ts';
export { InlineTagEditor } from './tags/InlineTagEditor.tsx';
export { useObjectTagging } from './tags/useObjectTagging.ts';
export { useBucketVersioning } from './versions/useBucketVersioning.ts';
export { useVersionHistory } from './versions/useVersionHistory.ts';

import { ProviderGated } from '../../connections/index.ts';
import { PresignedUrlDialog } from './PresignedUrlDialog.tsx';

/** The dialog for a link, or why the connection's provider has no such links. */
export const GatedPresignedUrlDialog = ProviderGated(PresignedUrlDialog, {
  capability: 'presignedUrls',
  feature: 'Presigned URLs',
});

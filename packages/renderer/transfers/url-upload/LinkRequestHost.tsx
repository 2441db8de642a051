import { lazy, Suspense } from 'react';
import { useStore } from 'zustand';
import { useConnectionKey } from '../../connections/index.ts';
import { folderOf } from '../../window/index.ts';
import { linkRequestStore } from './linkRequest.ts';

const UrlUploadDialog = lazy(async () => ({
  default: (await import('./UrlUploadDialog.tsx')).UrlUploadDialog,
}));

/** Shows what `askForLink` asks. Mounted once in the window. */
export function LinkRequestHost() {
  const { request } = useStore(linkRequestStore);
  const { connection } = useConnectionKey();
  if (!request) return null;
  const { bucketName, s3Key, url, isOpen } = request;
  const folder = folderOf(s3Key);
  return (
    <Suspense>
      <UrlUploadDialog
        isOpen={isOpen && request.connection === connection}
        onOpenChange={(next) => linkRequestStore.setState({ request: { ...request, isOpen: next } })}
        bucketName={bucketName}
        currentPath={folder}
        begun={{ url, fileName: s3Key.slice(folder.length) }}
      />
    </Suspense>
  );
}

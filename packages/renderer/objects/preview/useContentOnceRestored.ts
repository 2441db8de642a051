import { useEffect } from 'react';
import { isReadable, type useGlacierRestoreStatus } from '../../bucket-settings/index.ts';
import type { usePreviewObject } from './usePreviewObject.ts';

/** Reads an archived object's preview again as soon as its content can be read, whoever has restored it. */
export function useContentOnceRestored(
  preview: ReturnType<typeof usePreviewObject>,
  status: ReturnType<typeof useGlacierRestoreStatus>,
): void {
  const { refetch } = preview;
  const isRestored =
    preview.isSuccess &&
    preview.data.metadata.isArchived &&
    status.isSuccess &&
    isReadable(status.data.restore);
  useEffect(() => {
    if (isRestored) void refetch();
  }, [isRestored, refetch]);
}

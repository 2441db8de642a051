import { useMutation } from '@tanstack/react-query';
import { useBillableOperation } from '../../cost/index.ts';
import { startUploads, type UploadRequest } from './startUploads.ts';

/** Starts uploads, one choice of the user at a time. */
export function useStartUploads() {
  const confirm = useBillableOperation();
  return useMutation({
    mutationFn: (request: UploadRequest) => startUploads(request, confirm),
    retry: false,
  });
}

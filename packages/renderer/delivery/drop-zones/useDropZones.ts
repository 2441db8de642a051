import { type ReadOptions, useRead } from '../../requests/index.ts';

const seconds = 1000;

/** All zones of the account, the oldest first. */
export function useDropZones() {
  return useRead({
    key: ['dropZones', 'list'],
    request: () => api.dropZonesList(),
    reason: 'Failed to list drop zones',
    isGlobal: true,
    staleTime: 30 * seconds,
  });
}

/** Whether a bucket takes files from web pages. */
export function useDropZoneCors(bucketName: string) {
  return useRead({
    key: ['dropZones', 'cors', bucketName],
    request: () => api.dropZonesCheckCors({ bucketName }),
    reason: 'Failed to check CORS',
    isGlobal: true,
    staleTime: 30 * seconds,
  });
}

/** Whether everybody can open the pages in a bucket. */
export function useDropZonePublicAccess(bucketName: string) {
  return useRead({
    key: ['dropZones', 'publicAccess', bucketName],
    request: () => api.dropZonesCheckPublicAccess({ bucketName }),
    reason: 'Failed to check public access',
    isGlobal: true,
    staleTime: 30 * seconds,
  });
}

/** What has been uploaded into a zone. */
export function useDropZoneUploads(id: string) {
  return useRead({
    key: ['dropZones', 'uploads', id],
    request: () => api.dropZonesListUploads({ id, maxKeys: 200 }),
    reason: 'Failed to list uploads',
    isGlobal: true,
    staleTime: 10 * seconds,
  });
}

/** A form that is signed for a zone. */
export function useDropZoneUploadPage(id: string, options?: ReadOptions) {
  return useRead({
    ...options,
    key: ['dropZones', 'html', id],
    request: () => api.dropZonesGetUploadHTML({ id }),
    reason: 'Failed to build upload page',
    isGlobal: true,
    staleTime: 300 * seconds,
  });
}

import { ask, request } from '../declare.ts';
import type { Answer } from '../failure.ts';
import type { PublicAccessBlock } from '../permissions/publicAccessBlock.ts';

export const dropZoneTemplates = ['minimal', 'branded', 'friendly'] as const;

/** What the upload page shows of its limits. */
export interface DropZoneDisplay {
  showLimits: boolean;
  showTypes: boolean;
  showExpiry: boolean;
}

/** A place in a bucket into which others can upload through a page, for some time. */
export interface DropZone {
  id: string;
  name: string;
  bucketName: string;
  /** The folder, with "/" at its end unless it is the bucket itself. */
  prefix: string;
  region: string;
  /** ISO texts. */
  createdAt: string;
  expiresAt: string;
  maxSizeBytes: number;
  /** Types or beginnings of types, such as "image/"; none for any. */
  allowedContentTypes: string[];
  /** Only the page counts them; `null` for any number. */
  maxFiles: number | null;
  note?: string;
  template: (typeof dropZoneTemplates)[number];
  displayName?: string;
  displayOptions?: DropZoneDisplay;
  accountIdentifier: string;
  disabled?: true;
  disabledAt?: string;
  /** The objects that are its pages. */
  hostedKeys?: string[];
  /** What is known of them, by their keys. Earlier versions have noted nothing. */
  hostedPages?: Record<string, HostedPage>;
}

/** How everybody opens a page in the bucket. */
export interface HostedPage {
  url: string;
  /** When nobody can upload through it any more: temporary keys may end before the zone. */
  endsAt: string;
}

export interface NewDropZone
  extends Pick<DropZone, 'name' | 'bucketName' | 'prefix' | 'region' | 'maxSizeBytes' | 'maxFiles'>,
    Pick<DropZone, 'allowedContentTypes' | 'template'> {
  expiresInSeconds: number;
  note?: string;
  displayName?: string;
  displayOptions?: DropZoneDisplay;
}

export interface ListedDropZone extends DropZone {
  expired: boolean;
  /** What the keys of all its uploads begin with, and no others. */
  keyPrefix: string;
}

/** What lets a form upload without keys. */
export interface SignedForm {
  url: string;
  /** To be sent before the file, in this order, beside "key" and "Content-Type". */
  fields: Record<string, string>;
  keyPrefix: string;
}

export interface DropZoneUpload {
  key: string;
  size: number;
  lastModified?: string;
  etag: string;
}

/** What became of a zone's pages. */
export interface RemovedPages {
  pagesDeleted: number;
  /** Those that are still there. */
  errors: { key: string; error: string }[];
}

/** Why nobody could open a page yet. */
export type PageBlocker = 'BlockPublicPolicy' | 'RestrictPublicBuckets' | 'MissingPolicyStatement';

/** What became of the part of a setting that is for the pages. */
export type RemovedRule =
  | { removed: true /** Nothing else was in the setting. */; deletedAll: boolean }
  | { removed: false; reason: string };

interface OfZone {
  id: string;
}
interface OfBucket {
  bucketName: string;
}

/** Pages through which others can upload into a bucket. */
export const dropZoneRequests = {
  /** In the order in which they were made. */
  dropZonesList: ask<Answer<{ zones: ListedDropZone[] }>>('dropZones:list', 'reads'),
  dropZonesCreate: request<NewDropZone, Answer<{ zone: DropZone }>>('dropZones:create', 'changes'),
  /** A paused zone gives out no page, and those that it has are deleted. */
  dropZonesSetEnabled: request<OfZone & { enabled: boolean }, Answer<{ zone: DropZone } & RemovedPages>>(
    'dropZones:setEnabled',
    'changes',
  ),
  dropZonesDelete: request<OfZone, Answer<RemovedPages>>('dropZones:delete', 'changes'),
  /** Forgets what expired longer ago; pages stay. */
  dropZonesPurgeExpired: request<{ graceDays?: number }, Answer<{ purged: number }>>(
    'dropZones:purgeExpired',
    'reads',
  ),
  dropZonesListUploads: request<
    OfZone & { maxKeys?: number },
    Answer<{ uploads: DropZoneUpload[]; truncated: boolean }>
  >('dropZones:listUploads', 'reads'),
  /** Signs a page that lets others write, and so do the next two. */
  dropZonesGetUploadHTML: request<
    OfZone,
    Answer<{ html: string; presigned: SignedForm; endsAt: string; zone: DropZone }>
  >('dropZones:getUploadHTML', 'changes'),
  dropZonesSaveHTMLToDisk: request<OfZone, Answer<{ filePath: string; endsAt: string }>>(
    'dropZones:saveHTMLToDisk',
    'changes',
  ),
  /** Answers once everybody can open the page. */
  dropZonesHostPage: request<
    OfZone & { hostKey?: string },
    Answer<{ hostKey: string; publicUrl: string; endsAt: string; temporaryCredentials: boolean }>
  >('dropZones:hostPage', 'changes'),
  /** Deletes one page, or all. */
  dropZonesUnhostPage: request<OfZone & { hostKey?: string }, Answer<RemovedPages>>(
    'dropZones:unhostPage',
    'changes',
  ),
  dropZonesCheckCors: request<OfBucket, Answer<{ configured: boolean }>>('dropZones:checkCors', 'reads'),
  dropZonesApplyCors: request<OfBucket & { allowedOrigins?: string[] }, Answer>(
    'dropZones:applyCors',
    'changes',
  ),
  dropZonesRemoveCors: request<OfBucket, Answer<RemovedRule>>('dropZones:removeCors', 'changes'),
  dropZonesCheckPublicAccess: request<
    OfBucket,
    Answer<{
      ok: boolean;
      blockers: PageBlocker[];
      bpa: PublicAccessBlock | null;
      hasDropZonesStatement: boolean;
    }>
  >('dropZones:checkPublicAccess', 'reads'),
  /** Lets everybody read the pages, and nothing else. */
  dropZonesEnsurePublicAccess: request<
    OfBucket,
    Answer<{ applied: { bpaChanged: boolean; policyChanged: boolean } }>
  >('dropZones:ensurePublicAccess', 'changes'),
  dropZonesRevokePublicAccess: request<OfBucket, Answer<RemovedRule>>(
    'dropZones:revokePublicAccess',
    'changes',
  ),
};

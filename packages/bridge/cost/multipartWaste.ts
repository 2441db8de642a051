import type { BulkReply, CountedRun } from '../bucket-settings/bulk.ts';
import type { UploadedPart } from '../bucket-settings/multipartUploads.ts';
import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';

/** An upload that was begun and never finished. S3 bills its parts, which no listing of objects shows. */
export interface ParkedUpload {
  key: string;
  uploadId: string;
  /** ISO text in UTC. */
  initiatedISO?: string | undefined;
  /** In whole days. */
  ageDays?: number | undefined;
  storageClass: string;
  initiator?: string | undefined;
  owner?: string | undefined;
  /** Missing when the parts could not be read. 0 also where they were not to be read. */
  bytesParked?: number | undefined;
  partsCount?: number | undefined;
  /** There are more parts than were counted. */
  partsTruncated: boolean;
  /** Missing where the size is, and on compatible servers, whose prices are not known. */
  monthlyCostUSD?: number | undefined;
  /** This program is sending it, or has paused it. Its parts are not read. */
  ownedByThisApp: boolean;
  /** Where it is found: with the synced folders, or in Transfers. */
  ownedSource?: 'manual' | 'folderSync' | undefined;
}

export interface ParkedUploads {
  bucketName: string;
  region: string;
  /** The newest first. */
  uploads: ParkedUpload[];
  /** Of those whose size is known. */
  totalBytesParked: number;
  /** Missing on compatible servers. */
  totalMonthlyCostUSD?: number | undefined;
  totalUploads: number;
  ownedCount: number;
  /** How many have a size that could not be read, and the first reason. */
  unsizedCount: number;
  unsizedReason?: string | undefined;
  /** Why it is not known which of them this program needs: until it is, none can be aborted. */
  ownedUnknown?: string | undefined;
  /** There are more than are listed. */
  truncated: boolean;
  partsScanned: boolean;
  /** ISO text in UTC. */
  scannedAt: string;
}

export interface UploadTarget {
  key: string;
  uploadId: string;
}

export interface AbortResult extends UploadTarget {
  success: boolean;
  /** This program needs it. */
  skippedOwned?: true | undefined;
  error?: string | undefined;
}

export interface AbortedMany {
  /** Also when all were skipped. */
  success: boolean;
  successCount: number;
  /** Without those that were skipped. */
  failedCount: number;
  skippedOwnedCount: number;
  results: AbortResult[];
}

interface Forcible {
  /** Also what this program needs. */
  forceOwned?: boolean | undefined;
}

/** What unfinished uploads cost, and how to be rid of them. */
export const multipartWasteRequests = {
  multipartScanBucket: request<
    { bucketName: string; includePartSizes?: boolean | undefined; prefix?: string | undefined },
    Answer<ParkedUploads>
  >('multipart:scanBucket', 'reads'),
  multipartListParts: request<
    UploadTarget & { bucketName: string },
    Answer<{ parts: UploadedPart[]; truncated: boolean }>
  >('multipart:listParts', 'reads'),
  multipartAbortOne: request<UploadTarget & Forcible & { bucketName: string }, Answer>(
    'multipart:abortOne',
    'changes',
  ),
  multipartAbortMany: request<
    Forcible & CountedRun & { bucketName: string; targets: UploadTarget[] },
    BulkReply<AbortedMany>
  >('multipart:abortMany', 'changes'),
  /** Lets S3 throw away by itself what is not finished so many days after its begin; 7 unless given. */
  multipartApplyAutoAbortLifecycle: request<
    { bucketName: string; days?: number | undefined },
    /** `mergedExisting`: the rule was there already. */
    Answer<{ ruleId: string; days: number; mergedExisting: boolean }>
  >('multipart:applyAutoAbortLifecycle', 'changes'),
};

import { storesIn, TestKeyring } from '../../testing/testStores.ts';
import type { UrlSpoolRecord, UrlSpoolRecords } from './spoolRecord.ts';
import { openUrlSpoolRecords } from './urlSpoolRecords.ts';

/** For tests: whose the records are. */
export const ann = { identity: 'ann', endpoint: 'aws', profileName: null };

/** For tests: an upload that was just begun, to a key that is named like it. */
export function testRecord(id: string, more: Partial<UrlSpoolRecord> = {}): UrlSpoolRecord {
  const time = new Date(0).toISOString();
  return {
    ...ann,
    id,
    bucketName: 'films',
    s3Key: id,
    region: 'eu-west-1',
    url: 'https://ann:typed-password@example.com/film?token=typed-query',
    headers: { Cookie: 'typed-header' },
    status: 'downloading',
    onlyIfFree: true,
    flushedBytes: 0,
    createdAt: time,
    updatedAt: time,
    ...more,
  };
}

/** For tests: the records of a program whose user-data folder this is. */
export function openTestRecords(folder: string, secureStorage = new TestKeyring()): UrlSpoolRecords {
  return openUrlSpoolRecords({ ...storesIn(folder), secureStorage, userDataFolder: folder });
}

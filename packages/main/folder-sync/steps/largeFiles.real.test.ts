import { randomBytes } from 'node:crypto';
import { createHash } from 'node:crypto';
import { rm, stat, truncate, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import {
  GetObjectCommand,
  type HeadObjectCommandOutput,
  HeadObjectCommand,
  ListMultipartUploadsCommand,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { lastingClient } from '../../connections/index.ts';
import { TestSession } from '../../testSession.ts';
import { storesIn } from '../../testStores.ts';
import { MultipartStoppedError } from '../../transfers/index.ts';
import { createWorkbench } from '../../workbench/index.ts';
import type { FolderSyncServices } from '../services.ts';
import { openSyncStore, type SyncStore } from '../store/syncStore.ts';
import { InterruptedUploads } from './interruptedUploads.ts';
import { computeAdaptivePartSize, type LargeUpload, type UploadScope, uploadInParts } from './uploadInParts.ts';

const Bucket = 'films';
const Key = 'archive/a%2F b/film.mp4';
const relPath = 'a%2F b/film.mp4';
const partSize = 10 * 1024 * 1024;
const content = randomBytes(2 * partSize + 1000);
const renewed = { accessKeyId: 'ASIARENEWED', secretAccessKey: 'secret' };
const other = { accessKeyId: 'AKIAOTHER', secretAccessKey: 'secret' };
const aws = await startAwsForTests({ bucket: { Bucket }, accessKeys: [renewed, other] });

let folder: string;
let dataFolder: string;
let session: TestSession;
let store: SyncStore;
let profile: FolderSyncProfile;
/** What the user was told: that something waits, and errors. */
let told: (string | undefined)[];
let bandwidthLimit: number;

beforeEach(async () => {
  folder = temporaryFolder();
  dataFolder = temporaryFolder();
  session = new TestSession(aws.credentials);
  store = openSyncStore({ userDataFolder: dataFolder, onError: (message) => told.push(message) });
  told = [];
  bandwidthLimit = 0;
});
afterEach(() => {
  session[Symbol.dispose]();
  store.close();
});

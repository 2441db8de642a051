import { isShortened } from '@corvane/bridge/transfers/shownAddress.ts';
import type { RetryUploadRequest } from '@corvane/bridge/transfers/uploads.ts';
import { createStore } from 'zustand';
import { connectionKey } from '../../connections/index.ts';

interface LinkRequest {
  bucketName: string;
  s3Key: string;
  /** The link so far, as other headers may be enough; empty when only a part of it is known. */
  url: string;
  /** On which the upload is to go on. */
  connection: string;
  isOpen: boolean;
}

/** For which upload the user is asked for its link. */
export const linkRequestStore = createStore<{ request: LinkRequest | undefined }>()(() => ({
  request: undefined,
}));

/** Asks for the link of an upload from the web again. While another is asked for, its row alone tells of it. */
export function askForLink({ bucketName, s3Key, filePath }: Omit<RetryUploadRequest, 'owner'>): void {
  const connection = connectionKey();
  const { request } = linkRequestStore.getState();
  if (request?.isOpen && request.connection === connection) return;
  const url = isShortened(filePath) ? '' : filePath;
  linkRequestStore.setState({ request: { bucketName, s3Key, url, connection, isOpen: true } });
}

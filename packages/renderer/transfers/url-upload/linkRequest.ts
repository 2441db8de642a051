import { createStore } from 'zustand';
import { connectionKey } from '../../connections/index.ts';

interface LinkRequest {
  bucketName: string;
  s3Key: string;
  /** On which the upload is to go on. */
  connection: string;
  isOpen: boolean;
}

/** For which upload the user is asked for its link. */
export const linkRequestStore = createStore<{ request: LinkRequest | undefined }>()(() => ({
  request: undefined,
}));

/** Asks for the link of an upload from the web again. While another is asked for, its row alone tells of it. */
export function askForLink({ bucketName, s3Key }: Pick<LinkRequest, 'bucketName' | 's3Key'>): void {
  const connection = connectionKey();
  const { request } = linkRequestStore.getState();
  if (request?.isOpen && request.connection === connection) return;
  linkRequestStore.setState({ request: { bucketName, s3Key, connection, isOpen: true } });
}

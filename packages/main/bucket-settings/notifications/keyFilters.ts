import { decodeS3EventKey, encodeS3EventKey } from '@corvane/bridge/lambda/s3EventKeys.ts';

/** How a server has what people write. */
export interface FilterForm {
  read: (value: string) => string;
  write: (text: string) => string;
}

const encoded: FilterForm = { read: decodeS3EventKey, write: encodeS3EventKey };
const asTyped: FilterForm = { read: (value) => value, write: (text) => text };

/** Only AWS has the conditions for keys encoded. */
export function filterFormOf({ config }: { config: { isCustomEndpoint?: boolean | undefined } }): FilterForm {
  return config.isCustomEndpoint ? asTyped : encoded;
}

/*
 * Binds the window's two text requests to reading and saving. Input is checked inside each try, so
 * a refused input is answered in the same way as a failure from S3.
 */
import { objectTextRequests } from '@corvane/bridge/objects/objectText.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdCredentials, type SignedIn } from '../../connections/index.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isKey, requireConfirmation, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { readObjectText } from './readText.ts';
import { saveText } from './saveText.ts';
import { validateTextObjectEdit } from './textEdit.ts';
import { whyNotRead, whyNotSaved } from './textFailures.ts';

/** Answers the window's requests to read objects as text, and to save what users change in them. */
export function registerObjectText(requests: RequestRegistry, signedIn: SignedIn): void {
  registerHandlers(
    requests,
    objectTextRequests,
  )(
    logged({
      async tier4GetObjectTextContent(address) {
        try {
          requireInput(isKey(address.bucketName) && isKey(address.key), 'Bucket and object key are required');
          // One request is enough for reading, so the client is taken at once.
          return { success: true, ...(await readObjectText(holdCredentials(signedIn)(), address)) };
        } catch (error) {
          return whyNotRead(error, address);
        }
      },
      async tier4SaveObjectTextContent(edit) {
        try {
          requireConfirmation(edit.confirm, 'Explicit confirmation is required');
          // Only this result goes on to saveText: names are trimmed, a missing type is filled in,
          // and a backup is made unless createBackup is exactly false.
          const valid = validateTextObjectEdit(edit);
          // Saving takes the function itself, as it asks for a client before several of its steps.
          return { success: true, ...(await saveText(holdCredentials(signedIn), valid)) };
        } catch (error) {
          return whyNotSaved(error);
        }
      },
    }),
  );
}

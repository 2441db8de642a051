import { ask, request } from '../declare.ts';

/** The connection that is signed in again at the next start, and the saved accounts. */
export const savedCredentialRequests = {
  secureStoreStatus: ask('secureStore:status', 'reads'),
  secureStoreSaveCredentials: request('secureStore:saveCredentials', 'reads'),
  secureStoreGetCredentials: ask('secureStore:getCredentials', 'reads'),
  secureStoreActivateCredentials: ask('secureStore:activateCredentials', 'reads'),
  secureStoreClearCredentials: ask('secureStore:clearCredentials', 'reads'),
  /** Takes the whole list. */
  secureStoreSaveAccounts: request<unknown[]>('secureStore:saveAccounts', 'reads'),
  secureStoreGetAccounts: ask('secureStore:getAccounts', 'reads'),
  /** Takes the account's id. */
  secureStoreActivateAccount: request<string>('secureStore:activateAccount', 'reads'),
  secureStoreClearAccounts: ask('secureStore:clearAccounts', 'reads'),
};

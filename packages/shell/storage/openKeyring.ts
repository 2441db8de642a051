// Opens a locked keyring on Linux. The calls wait until the user has answered the system's prompt, so this runs as a
// process of its own: `node openKeyring.ts <service> <account>`.
import { Entry } from '@napi-rs/keyring';

const [service = '', account = ''] = process.argv.slice(2);
const entry = (name: string) => new Entry(service, name, { linux: { store: 'secret-service' } });

// Reading asks only for an entry that the locked keyring shows. Else a passing one is written: writing always asks.
if (entry(account).getPassword() === null) {
  const passing = entry('opening');
  passing.setPassword('opening');
  passing.deletePassword();
}

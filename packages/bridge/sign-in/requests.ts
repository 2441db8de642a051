import { accountRequests } from './account.ts';
import { authDoctorRequests } from './authDoctor.ts';
import { cliLoginRequests } from './cliLogin.ts';
import { identityCenterRequests } from './identityCenter.ts';

export const signInRequests = {
  ...identityCenterRequests,
  ...cliLoginRequests,
  ...accountRequests,
  ...authDoctorRequests,
};

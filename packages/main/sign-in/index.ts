export { getAccountAuthStatus } from './account.ts';
export { AwsCliLogins } from './cli-login/awsCliLogins.ts';
export { exportCliCredentials } from './cli-login/exportCredentials.ts';
export { verifyRenewedCliIdentity } from './cli-login/identityCheck.ts';
export { registerCliLogin } from './cli-login/registerCliLogin.ts';
export { cliEnvironment } from './cli-login/sandbox.ts';
export { createIdentityCenter, type IdentityCenter } from './identity-center/identityCenter.ts';
export { registerIdentityCenter } from './identity-center/registerIdentityCenter.ts';

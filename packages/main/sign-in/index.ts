export { type AccountAuthStatus, getAccountAuthStatus } from './account.ts';
export { AwsCliLogins } from './cli-login/awsCliLogins.ts';
export { registerCliLogin } from './cli-login/registerCliLogin.ts';
export { createIdentityCenter, type IdentityCenter } from './identity-center/identityCenter.ts';
export { registerIdentityCenter } from './identity-center/registerIdentityCenter.ts';

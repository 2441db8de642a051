export { registerAwsAuditIPCHandlers } from './registerAwsAudit.ts';

/** The CDK's member for an event of S3: `s3.EventType.OBJECT_CREATED_PUT` for "s3:ObjectCreated:Put", OBJECT_CREATED for all of that kind. */
export function cdkEventType(event: string): string {
  const name = event.replace(/^s3:|:\*$/g, '').replace(/([a-z])(?=[A-Z])/g, '$1_');
  return `s3.EventType.${name.replace(':', '_').toUpperCase()}`;
}

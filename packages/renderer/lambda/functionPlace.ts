/** What a function's ARN tells; the qualifier is the version or the alias that is called. */
export function functionPlaceOf(functionArn: string) {
  const [, , , region = '', , , name = functionArn, qualifier] = functionArn.split(':');
  return { region, name, qualifier };
}

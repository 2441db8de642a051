/** The name of a function of which the window knows the name or the ARN, without a version or an alias. */
export function functionNameFromArn(nameOrArn: string): string {
  return (nameOrArn.startsWith('arn:') && nameOrArn.split(':')[6]) || nameOrArn;
}

/** The function itself where the window knows it by a version or an alias. */
export function withoutQualifier(nameOrArn: string): string {
  return nameOrArn.startsWith('arn:') ? nameOrArn.split(':').slice(0, 7).join(':') : nameOrArn;
}

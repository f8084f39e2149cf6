/** What the login takes for a phone number: at least five digits, with spaces wherever the driver likes them. */
export const phoneNumber = /^\s*(?:\d\s*){5,}$/;

/** As the login sends it. */
export function withoutSpaces(phone: string): string {
  return phone.replaceAll(/\s/g, '');
}

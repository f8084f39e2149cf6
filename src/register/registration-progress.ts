/** How far the bar under the header has come on each page of the registration. */
export const RegistrationProgress = {
  PhoneEnter: 0.1,
  PhoneConfirm: 0.2,
  Invite: 0.3,
  DetailsMin: 0.45,
  DetailsMax: 0.75,
} as const;

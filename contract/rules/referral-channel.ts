/** How an invite code reached the one who redeems it; a number on the wire. */
export enum ReferralChannel {
  Unknown = 0,
  Link = 1,
  Manual = 2,
  QrCode = 3,
  ShareCard = 4,
}

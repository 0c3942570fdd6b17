/** One thing of one user. */
export interface OwnedId {
  userId: string;
  id: string;
}

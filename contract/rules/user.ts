/** Numbers on the wire; each maps back to its name: UserRole[0] is "Student". */
export enum UserRole {
  Student = 0,
  Teacher = 1,
  Parent = 2,
  Coach = 3,
  OrgAdmin = 4,
  SuperAdmin = 5,
}

export enum AccountStatus {
  PendingVerification = 0,
  Active = 1,
  Suspended = 2,
  Deleted = 3,
}

/** Which connections to this process belong to which group of a hub. */
export class Groups<Connection> {
  private readonly members = new Map<string, Set<Connection>>();

  of(group: string): Iterable<Connection> {
    return this.members.get(group) ?? [];
  }

  /** Of the groups that have a member. */
  keys(): Iterable<string> {
    return this.members.keys();
  }

  add(group: string, connection: Connection) {
    const members = this.members.get(group);
    if (members) members.add(connection);
    else this.members.set(group, new Set([connection]));
  }

  remove(group: string, connection: Connection) {
    const members = this.members.get(group);
    members?.delete(connection);
    if (members?.size === 0) this.members.delete(group);
  }
}

/**
 * Keeps the username, starting empty; postData leaves it alone without a string.
 */
export class UserData {
  private username = "";

  postData({ username }: { username?: string }): void {
    if (typeof username === "string") this.username = username;
  }

  getUsername(): string {
    return this.username;
  }
}

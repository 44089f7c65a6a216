/** A picture for all skins that show the same thing. */
export interface SharedPicture<Source, User> {
  readonly source: Source;
  readonly users: Set<User>;
  dispose(): void;
}

/** Finds the picture of a source that is in use already. It is freed with its last user. */
export class SharedPictures<Source, User, Picture extends SharedPicture<Source, User>> {
  readonly #make: (source: Source) => Picture;
  readonly #pictures = new Map<Source, Picture>();

  constructor(make: (source: Source) => Picture) {
    this.#make = make;
  }

  take(source: Source, user: User): Picture {
    let picture = this.#pictures.get(source);
    if (!picture) {
      picture = this.#make(source);
      this.#pictures.set(source, picture);
    }
    picture.users.add(user);
    return picture;
  }

  /** Who takes it from now on gets a new picture. */
  forget(picture: Picture): void {
    if (this.#pictures.get(picture.source) === picture) this.#pictures.delete(picture.source);
  }

  release(picture: Picture, user: User): void {
    if (!picture.users.delete(user) || picture.users.size > 0) return;
    this.forget(picture);
    picture.dispose();
  }
}

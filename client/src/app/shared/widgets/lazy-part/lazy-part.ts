import {
  type Binding,
  DestroyRef,
  Directive,
  effect,
  inject,
  Injectable,
  input,
  outputBinding,
  TemplateRef,
  type Type,
  untracked,
  ViewContainerRef,
} from '@angular/core';
import { ReplaySubject } from 'rxjs';
import { loadPart } from '#app/core/load-part';

/** How long a tap is worth waiting for. */
const PATIENCE_MS = 8000;

interface Part {
  load: () => Promise<Type<unknown>>;
  bindings: Binding[];
  /** Of what a tap opens: takes the tap back. */
  close?: () => void;
}

/** Names a component whose code comes when it is needed, or when somebody calls `load` before. */
export function lazyPart<Module>(
  load: () => Promise<Module>,
  pick: (module: Module) => Type<unknown>,
  ...bindings: Binding[]
): Part {
  return { load: async () => pick(await load()), bindings };
}

/** The same for a sheet that a tap opens, and that says `closed`. */
export function lazySheet<Module>(
  load: () => Promise<Module>,
  pick: (module: Module) => Type<unknown>,
  close: () => void,
  ...bindings: Binding[]
): Part {
  return { ...lazyPart(load, pick, outputBinding('closed', close), ...bindings), close };
}

/** Tells of each tap that was taken back, also whoever listens only later: right after the start nobody does. */
@Injectable({ providedIn: 'root' })
export class LostTaps extends ReplaySubject<void> {
  constructor() {
    super(1);
  }
}

/**
 * Shows such a component here, and until then what the template holds. On a bad line it comes late, but it comes: only
 * a tap is taken back after some seconds, as whoever made it does something else by then.
 */
@Directive({ selector: 'ng-template[appLazyPart]' })
export class LazyPart {
  readonly appLazyPart = input.required<Part>();
  private readonly place = inject(ViewContainerRef);
  private readonly placeholder = inject<TemplateRef<unknown>>(TemplateRef);
  private readonly lostTaps = inject(LostTaps);
  private wanted?: Part;

  constructor() {
    effect(() => {
      this.wanted = this.appLazyPart();
      untracked(() => void this.show(this.wanted!));
    });
    inject(DestroyRef).onDestroy(() => delete this.wanted);
  }

  private async show(part: Part) {
    const isWanted = () => this.wanted === part;
    this.place.clear();
    this.place.createEmbeddedView(this.placeholder);
    const patience = setTimeout(() => {
      if (!part.close || !isWanted()) return;
      part.close();
      this.lostTaps.next();
    }, PATIENCE_MS);
    const component = await loadPart(part.load, isWanted);
    clearTimeout(patience);
    if (!component || !isWanted()) return;
    this.place.clear();
    this.place.createComponent(component, { bindings: part.bindings });
  }
}

import {
  type Binding,
  DestroyRef,
  Directive,
  effect,
  inject,
  input,
  type Type,
  untracked,
  ViewContainerRef,
} from '@angular/core';
import { loadPart } from '#app/core/load-part';

/** Names a component whose code comes when it is needed, or when somebody calls `load` before. */
export function lazyPart<Module>(
  load: () => Promise<Module>,
  pick: (module: Module) => Type<unknown>,
  ...bindings: Binding[]
) {
  return { load: async () => pick(await load()), bindings };
}

/** Shows such a component here. On a bad line it comes late, but it comes. */
@Directive({ selector: 'ng-template[appLazyPart]' })
export class LazyPart {
  readonly appLazyPart = input.required<ReturnType<typeof lazyPart>>();
  private readonly place = inject(ViewContainerRef);
  private left = false;

  constructor() {
    effect(() => {
      const part = this.appLazyPart();
      untracked(() => void this.show(part));
    });
    inject(DestroyRef).onDestroy(() => (this.left = true));
  }

  private async show(part: ReturnType<typeof lazyPart>) {
    const component = await loadPart(part.load, () => !this.left);
    if (component && !this.left) this.place.createComponent(component, { bindings: part.bindings });
  }
}

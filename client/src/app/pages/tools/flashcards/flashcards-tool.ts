/*
 * Connects the flashcard template to its state in Flashcards. Opening it leaves any chosen deck
 * and reloads the list, so the screen begins with the choice of a deck each time, even though the
 * object itself is kept in ToolMemory.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { RouterLink } from '@angular/router';
import { Fa } from '#app/shared/persian/fa';
import { UiButton } from '#app/shared/widgets/button/button';
import { EmptyState } from '#app/shared/widgets/empty-state/empty-state';
import { Icon } from '#app/shared/widgets/icon/icon';
import { Spinner } from '#app/shared/widgets/spinner/spinner';
import { openTool } from '../frame/tool-memory';
import { Flashcards } from './flashcards';

@Component({
  selector: 'flashcards-tool',
  imports: [EmptyState, Fa, Icon, RouterLink, Spinner, UiButton],
  templateUrl: './flashcards-tool.html',
  styleUrls: ['../frame/tool.css', './flashcards-tool.css'],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class FlashcardsTool {
  protected readonly tool = openTool(Flashcards);
}

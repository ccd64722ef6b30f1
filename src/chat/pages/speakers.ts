/** Who has answered: the name and the picture above an answer. */
import { splitModel } from '../../local'
import type { Model } from '../../servers'
import { useLoaded } from '../../ui'
import { ModelAggregate } from '../engine'

export interface Speaker {
  readonly name: string
  readonly avatarUrl: string | null
}

const NONE: readonly Model[] = []

/** The chat models of the server; none until they have come. */
export function useModels(): readonly Model[] {
  return useLoaded(() => ModelAggregate.models()).data ?? NONE
}

/** Lists name models without their vendors. Home models are in none of them. */
export function findModel(models: readonly Model[], model: string | null | undefined): Model | undefined {
  if (!model || isHomeModel(model)) return undefined
  const { name } = splitModel(model)
  return models.find(({ id }) => id === name)
}

export const isHomeModel = (model: string): boolean => model.startsWith('v2@')

/** In full: several models share the one letter of their short names. */
export function speakerOf(model: Model | undefined): Speaker | undefined {
  return model && { name: model.name, avatarUrl: model.avatarUrl }
}

/** A character answers under its own name, unless the model that it has asked comes with a picture. */
export function speakerAs({ name, avatarUrl }: Speaker, model: Model | undefined): Speaker {
  const own = speakerOf(model)
  return own?.avatarUrl ? own : { name, avatarUrl }
}
